import { fileURLToPath } from 'node:url'
import { mergeConfig, type Plugin } from 'vite'
import { version } from './package.json'
import client, { WEB_MODE } from './vite.config.ts'
import { BROWSERS } from './vite.pages.ts'

/** Names the scripts and styles of the client, for the page to have them all before it needs them. */
const listParts: Plugin = {
  name: 'list-parts',
  generateBundle: {
    order: 'post',
    handler(_options, bundle) {
      const parts = Object.keys(bundle).filter((name) => /\.(?:js|css)$/.test(name))
      this.emitFile({ type: 'asset', fileName: 'parts.json', source: JSON.stringify(parts) })
    },
  },
}

/** The client in a browser: the desktop's sources without what only a host process can do. */
export default mergeConfig(client, {
  mode: WEB_MODE,
  // Its page answers at the addresses of all its views, and its files lie in one folder of the site.
  base: '/web/',
  plugins: [listParts],
  define: { 'import.meta.env.VERSION': JSON.stringify(version) },
  build: { outDir: fileURLToPath(new URL('./dist/web', import.meta.url)), target: BROWSERS },
})
