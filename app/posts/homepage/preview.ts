import tokens from '@/theme/tokens.css?inline'

export interface Preview {
  html: string
  css: string
  js: string
}

/** The service wraps the style sheet of a page in one element. */
export const bareStyles = (css: string) => css.replace(/<style>\r?\n?/, '').replace('</style>', '')

const BASE_STYLES = `
  * { box-sizing: border-box }
  body { margin: 0; background: var(--bg-3); color: var(--text-1); font: var(--text-size) / 1.5 var(--font) }
  img, video { max-width: 100% }
  a { color: var(--link) }
  ::-webkit-scrollbar { width: 8px; height: 8px; background: var(--bg-3) }
  ::-webkit-scrollbar-thumb { border-radius: var(--radius-round); background: var(--scrollbar) }`

/** Keeps a text from ending the element in which it stands. */
const within = (element: string, text: string) =>
  text.replaceAll(new RegExp(`</(?=${element})`, 'gi'), String.raw`<\/`)

/** The document of a preview; of a homepage with the marks that the live one has. */
export function previewDocument({ html, css, js }: Preview, theme: string, isHomepage: boolean): string {
  const body = isHomepage
    ? `<div class="homepage-${theme} kivoWeb">${html.replace(/<body/i, '<div').replace(/<\/body>/i, '</div>')}</div>`
    : html
  return (
    `<!doctype html><html class="${theme}"><head><meta charset="utf-8"><style>${tokens}${BASE_STYLES}</style>` +
    `<style>${within('style', css)}</style></head><body>${body}<script>${within('script', js)}</script></body></html>`
  )
}
