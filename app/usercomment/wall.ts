import '../www/settings'
import { packCards } from './masonry'
import { testimonials, type Testimonial } from './testimonials'

/** An element that holds a text as it is, or other elements. */
function make(tag: string, className: string, ...content: (Node | string)[]): HTMLElement {
  const element = Object.assign(document.createElement(tag), { className })
  element.append(...content)
  return element
}

function cardOf({ cover, name, title, description }: Testimonial): HTMLElement {
  const src = `${SETTINGS.webImageBase}usercomment/${cover}`
  const picture = Object.assign(new Image(48, 48), { src, alt: '' })
  const person = make('div', '', make('h2', '', name), make('p', 'title', title))
  return make('li', 'card', make('div', 'head', picture, person), make('p', 'words', description))
}

const grid = document.querySelector<HTMLElement>('#wall')!
grid.replaceChildren(...testimonials.map(cardOf))
packCards(grid)
