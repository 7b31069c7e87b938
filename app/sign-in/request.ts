import { ref } from 'vue'
import { sendSmsCode } from '@/core/api'
import { useTimers } from '@/core/page/lifetime'
import { useRequest } from '@/core/requests'

const COUNTDOWN = 60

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
