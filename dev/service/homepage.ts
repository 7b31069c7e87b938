import { CHANNEL } from './codes'
import type { Island } from './types'

const STYLES = `<style>
.page { padding: 28px; color: #2b2f3a; font-size: 14px; line-height: 1.7; background: #f6f7fb; }
.page-banner { height: 180px; border-radius: 12px; background-size: cover; background-position: center; }
.page-title { margin: 20px 0 4px; font-size: 24px; font-weight: 700; }
.page-text { color: #656b7c; }
.channels-section { margin-top: 20px; padding: 16px 20px; border-radius: 12px; background: #fff; }
.channels-section h3 { margin: 0 0 8px; font-size: 15px; }
.channels-section li { color: #656b7c; list-style: none; }
</style>`

const escape = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('"', '&quot;').replaceAll('\n', '<br>')

/** The page by which an island presents itself to visitors. */
export function homepageOf(island: Island) {
  const titles = island.channels.filter(({ deny, type }) => deny === 0 && type !== CHANNEL.link)
  const list = titles.slice(0, 6).map(({ title }) => `<li># ${escape(title)}</li>`)
  const html = `<body class="page">
  <div class="page-banner" style="background-image:url(${escape(island.bannerUrl || island.coverUrl)})"></div>
  <h1 class="page-title">${escape(island.title)}</h1>
  <p class="page-text">${escape(island.description)}</p>
  <section class="channels-section"><h3>群里有什么</h3><ul>${list.join('')}</ul></section>
</body>`
  return { html, css: STYLES }
}
