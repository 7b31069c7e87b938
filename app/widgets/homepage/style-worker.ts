import { compileSheet, compileStyles } from './compile'

export interface StyleOrder {
  source: string
  /** A style sheet of its own, not that of a homepage. */
  isSheet?: boolean
}

addEventListener('message', async ({ data }: MessageEvent<StyleOrder>) => {
  try {
    postMessage({ css: await (data.isSheet ? compileSheet : compileStyles)(data.source) })
  } catch (error) {
    const { message = JSON.stringify(error), line } = error as { message?: string; line?: number }
    postMessage({ error: message, line })
  }
})
// The page's patience begins when there is somebody to wait for.
postMessage({ ready: true })
