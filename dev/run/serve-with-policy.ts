import type { Plugin, PreviewServer, ViteDevServer } from 'vite'
import { fileHeaders } from '../../contract/content-policy.ts'
import { settingsForService } from '../../contract/service-settings.ts'

/** Gives what Vite serves, sources and built pages, the headers of the client's files, for clients of any local service. */
export function serveWithPolicy(): Plugin {
  const settings = settingsForService('http://127.0.0.1:*')
  const serve = ({ middlewares }: ViteDevServer | PreviewServer) => {
    middlewares.use(({ url = '/' }, response, next) => {
      // The window's stand-in answers at `app.localhost`.
      const headers = fileHeaders(url.replace(/\?.*/, ''), settings, 'http://app.localhost')
      for (const [name, value] of Object.entries(headers)) response.setHeader(name, value)
      next()
    })
  }
  return { name: 'content-policy', configureServer: serve, configurePreviewServer: serve }
}
