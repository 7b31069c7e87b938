import type { FileDownloadState, SaveFileRequest } from '@contract/files'
import { isWebAddress } from '@contract/outside-addresses'
import { safeName } from '@contract/safe-name'
import { toast } from './utils/feedback'
import { addressOf } from './utils/files'

/** For how long a browser may take to copy a file that the page has loaded. */
const COPY_TIME = 60_000

/** Loads a file and tells the percentage whenever it grows. */
async function load(
  { url, fileSize = 0 }: SaveFileRequest,
  onProgress: (percent: number) => void,
): Promise<Blob> {
  // The cached copy of a picture that the page has shown lacks the headers that let `fetch` read it.
  const response = await fetch(url, { cache: 'no-store' })
  if (!response.ok || !response.body) throw new Error(`the service answered ${response.status}`)
  const size = Number(response.headers.get('content-length')) || fileSize
  let received = 0
  let percent = 0
  const counter = new TransformStream<Uint8Array, Uint8Array>({
    transform(chunk, rest) {
      received += chunk.length
      const now = size ? Math.min(100, Math.ceil((100 * received) / size)) : 0
      if (now > percent) onProgress(now)
      percent = now
      rest.enqueue(chunk)
    },
  })
  return new Response(response.body.pipeThrough(counter)).blob()
}

/** Hands a file to the browser's downloads, as the desktop's host process saves one. */
export async function downloadInPage(
  request: SaveFileRequest,
  report: (state: FileDownloadState) => void,
): Promise<void> {
  const { url, filename, progressKey } = request
  const tell = (type: FileDownloadState['type'], percent = 0) => report({ type, percent, progressKey })
  try {
    const address = addressOf(await load(request, (percent) => tell('downloading', percent)))
    const name = safeName(filename ?? new URL(url).pathname)
    Object.assign(document.createElement('a'), { href: address, download: name }).click()
    setTimeout(() => URL.revokeObjectURL(address), COPY_TIME)
    tell('finish', 100)
  } catch (error) {
    console.warn('a download failed', error)
    // "quit" shows no message of its own, as the toast below says enough.
    tell('quit')
    toast('下载失败，尝试新标签页打开')
    if (isWebAddress(url)) window.open(url, '_blank', 'noopener')
  }
}
