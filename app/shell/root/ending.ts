import { broker } from '@/core/broker'
import { host, useHostMessage } from '@/core/host'
import { useListener } from '@/core/page/lifetime'
import { navigation } from '@/core/page/navigation'
import { reportAndWait } from '@/core/report'
import { outlivePage } from '@/core/requests/http'
import { savedSettings } from '@/core/storage'
import { store } from '@/core/store'
import { isDesktopClient } from '@/core/utils/environment'

/** Tells the service and the collector when the client ends. The host lets the page finish that before it quits. */
export function useEnding(): void {
  const startTime = Date.now()
  let isOver = false

  async function end(): Promise<void> {
    if (isOver) return
    isOver = true
    savedSettings.writeConversations()
    const reported = reportAndWait('app_close', { ut: Math.ceil((Date.now() - startTime) / 1000) })
    // The pages to which outside sign-ins return belong to no session.
    if (!navigation.current.path.includes('thirdLogin')) {
      const left = store.dispatch('QUIT_VOICE_CHANNEL')
      broker.disconnectMqtt$()
      await left
    }
    await reported
  }

  if (isDesktopClient) useListener('beforeunload', () => void end())
  else {
    // A browser also announces an end where the page stays: for a download, or a link to another program.
    useListener('pagehide', () => {
      outlivePage()
      void end()
    })
    useListener('pageshow', ({ persisted }) => persisted && location.reload())
  }
  useHostMessage('EVENT_QUIT_APP', async () => {
    await end()
    host.send('EVENT_QUIT_APP')
  })
}
