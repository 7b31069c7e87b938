// Shows an island's homepage apart from the client: `app/widgets/homepage/HomepageFrame.vue` hands it over, and hears
// what people do with it. A page from nowhere can load no modules, so this is a plain script.
const tell = (message) => parent.postMessage(message, '*')

document.documentElement.innerHTML =
  '<head><style></style></head><body><div class="homepage homepage-ssr"><div></div></div></body>'
const styles = document.querySelector('style')
const page = document.querySelector('.homepage > div')

let shown
function show({ theme, css, html }) {
  document.documentElement.className = theme
  page.className = `homepage-${theme} kivoWeb`
  styles.textContent = css
  if (html === shown) return
  shown = html
  page.innerHTML = html
  const block = page.querySelector('[data-body]')
  if (!block) return
  // No parser puts a body there, but the page's styles look for one.
  const body = document.createElement('body')
  for (const { name, value } of block.attributes) body.setAttribute(name, value)
  body.append(...block.childNodes)
  block.replaceWith(body)
}

addEventListener('message', ({ data, source }) => {
  if (source !== parent) return
  if (data.html !== undefined) show(data)
  // Laid out at once: whoever waits for the answer learns that this comes to an end.
  page.getBoundingClientRect()
  tell({ isShown: shown !== undefined })
})

// A picture that can't be had leaves its place empty, and is asked for again, ever more seldom: its host may be back.
const pauses = new WeakMap()
function markPicture({ type, target }) {
  if (!(target instanceof HTMLImageElement)) return
  target.toggleAttribute('data-broken', type === 'error')
  if (type === 'load') return
  const pause = Math.min(2 * (pauses.get(target) ?? 5000), 60_000)
  pauses.set(target, pause)
  setTimeout(() => {
    const { src, isConnected } = target
    if (isConnected) target.src = src
  }, pause)
}
for (const type of ['error', 'load']) document.addEventListener(type, markPicture, true)

const KINDS = 'pointerdown mousedown mouseup click auxclick contextmenu wheel keydown keyup'.split(' ')
const FIELDS =
  'button buttons clientX clientY detail ctrlKey shiftKey altKey metaKey key code keyCode repeat isComposing'.split(
    ' ',
  )
for (const type of KINDS) {
  const pass = (event) => {
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement)
    const fields = Object.fromEntries(FIELDS.map((name) => [name, event[name]]))
    const href = link?.getAttribute('href') ?? link?.dataset.href
    tell({ event: { type, fields, href } })
    // A table of contents leads to the parts of its own page.
    if (type === 'click' && href?.startsWith('#')) document.getElementById(href.slice(1))?.scrollIntoView()
    // The client follows the links, and no button turns the page.
    if ((link && type.endsWith('click')) || (type === 'mouseup' && event.button > 0)) event.preventDefault()
  }
  addEventListener(type, pass, { capture: true, passive: type === 'wheel' })
}
// A file that falls here would take the page's place.
for (const type of ['dragover', 'drop']) addEventListener(type, (event) => event.preventDefault())
tell({ isReady: true })
