import { CHANNEL } from './codes'
import type { Island } from './types'

const STYLES = `<style>
@side: 32px;

.homepage-theme-light { --ink: #1c232d; --soft: #5d6775; --panel: #f2f4f7; --row: #ffffff; --edge: #ffffff; }
.homepage-theme-dark { --ink: #e8ebf0; --soft: #a0a9b5; --panel: #23272d; --row: #2d323a; --edge: #2b3037; }

.page { padding-bottom: @side; color: var(--ink); font-size: 14px; line-height: 1.7; }
.page-banner { display: block; width: 100%; height: 220px; object-fit: cover; }
.page-head {
  display: flex; align-items: flex-end; gap: 16px; margin: -28px @side 0;
  img { width: 84px; height: 84px; border: 4px solid var(--edge); border-radius: 24px; background: var(--edge); }
  h1 { margin: 0; font-size: 22px; line-height: 1.3; }
  p { margin: 0; color: var(--soft); font-size: 12px; }
}
.page-text { margin: 16px @side 20px; color: var(--soft); }
.channels-section {
  margin: 0 @side; padding: 16px; border-radius: 12px; background: var(--panel);
  h2 { margin: 0 0 10px; font-size: 14px; }
  ul { display: grid; grid-template-columns: 1fr 1fr; gap: 8px; margin: 0; padding: 0; list-style: none; }
  li { display: flex; gap: 8px; min-width: 0; padding: 8px 12px; border-radius: 8px; background: var(--row); }
  li span { color: var(--soft); }
}
</style>`

const SIGNS: Partial<Record<number, string>> = {
  [CHANNEL.voice]: '♪',
  [CHANNEL.article]: '¶',
  [CHANNEL.feeds]: '❖',
}

const escape = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('"', '&quot;').replaceAll('\n', '<br>')

/** The page by which an island presents itself to visitors. */
export function homepageOf(island: Island) {
  const shown = island.channels.filter(({ deny, type }) => deny === 0 && type !== CHANNEL.link).slice(0, 6)
  const list = shown.map(({ title, type }) => `<li><span>${SIGNS[type] ?? '#'}</span>${escape(title)}</li>`)
  const html = `<body class="page">
  <img class="page-banner" src="${escape(island.bannerUrl || island.coverUrl)}">
  <div class="page-head">
    <img src="${escape(island.coverUrl)}">
    <div><h1>${escape(island.title)}</h1><p>${escape(island.typeName)} · ${island.members.size} 位成员</p></div>
  </div>
  <p class="page-text">${escape(island.description)}</p>
  <section class="channels-section"><h2>群里有什么</h2><ul>${list.join('')}</ul></section>
</body>`
  return { html, css: STYLES }
}
