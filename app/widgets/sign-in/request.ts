import { ref } from 'vue'
import { sendSmsCode } from '@/core/api'
import { ApiError } from '@/core/http'
import { useTimers } from '@/core/lifetime'
import { toast } from '@/core/utils/feedback'

const COUNTDOWN = 60
const UNREACHABLE = '网络连接失败，请检查网络后重试'

/** Runs one request at a time. The HTTP client tells the user of refusals, this tells of a service out of reach. */
export function useRequest() {
  const isBusy = ref(false)
  async function run(request: () => Promise<void>): Promise<void> {
    if (isBusy.value) return
    isBusy.value = true
    try {
      await request()
    } catch (error) {
      if (!(error instanceof ApiError)) throw error
      if (error.err) toast({ message: UNREACHABLE, type: 'error' })
    } finally {
      isBusy.value = false
    }
  }
  return { isBusy, run }
}

type SmsRequest = Parameters<typeof sendSmsCode>[0]

/** Asks for codes by text message. After one was sent, the next has to wait for `countdown` seconds. */
export function useSmsCode() {
  const { every } = useTimers()
  const { isBusy: isSending, run } = useRequest()
  const countdown = ref(0)

  /** Sends what `prepare` gives; nothing when it gives nothing. */
  const requestCode = (prepare: () => Promise<SmsRequest | undefined> | SmsRequest | undefined) =>
    run(async () => {
      const request = await prepare()
      if (!request) return
      await sendSmsCode(request)
      countdown.value = COUNTDOWN
      const stop = every(1000, () => {
        if (--countdown.value === 0) stop()
      })
    })
  return { countdown, isSending, requestCode }
}
