import { fileURLToPath } from 'node:url'
import { mergeConfig } from 'vite'
import { version } from './package.json'
import client, { WEB_MODE } from './vite.config.ts'
import { BROWSERS } from './vite.pages.ts'

/** The client in a browser: the desktop's sources without what only a host process can do. */
export default mergeConfig(client, {
  mode: WEB_MODE,
  // Its page answers at the addresses of all its views, and its files lie in one folder of the site.
  base: '/web/',
  define: { 'import.meta.env.VERSION': JSON.stringify(version) },
  build: { outDir: fileURLToPath(new URL('./dist/web', import.meta.url)), target: BROWSERS },
})
