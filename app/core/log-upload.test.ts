import type { HostBridge, HostListener } from '@contract/host-bridge'
import { expect, it, vi } from 'vitest'
import { uploadLogs } from './log-upload'

const host = vi.hoisted(() => {
  const host: { say?: HostListener } = {}
  const receive = (listener: HostListener) => (host.say = listener)
  window.kivoHost = { receive, send: () => {} } as unknown as HostBridge
  return host
})

it('fails when the host has no logs to give, and when it stays silent', async () => {
  const refused = expect(uploadLogs()).rejects.toThrow('EACCES')
  host.say!('EVENT_UPLOAD_ERROR_LOG', { error: 'EACCES' })
  await refused

  vi.useFakeTimers()
  const silent = expect(uploadLogs()).rejects.toThrow('no answer')
  vi.advanceTimersByTime(30_000)
  await silent
  vi.useRealTimers()
})
