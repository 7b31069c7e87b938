import { Node } from '@tiptap/core'
import { Image as KitImage } from '@tiptap/extension-image'
import { quoteForTemplate, readFromTemplate } from '@/core/utils/template-text'
import { videoFrameAddress } from '@/core/utils/video-frames'

/** The template call's tag in the editor and in the published markup. */
export const KI_APPLY = { front: 'kiapply', back: '@KiApply' } as const

/** Pictures stand in boxes only, so the schema puts a box around one that comes alone. */
export const Image = KitImage.extend({ group: '', draggable: false, addInputRules: () => [] })

export const Frame = Node.create({
  name: 'iframe',
  marks: '',

  addAttributes: () => ({
    src: { default: null, parseHTML: (element) => videoFrameAddress(element.getAttribute('src')) ?? null },
    frameborder: { default: 0 },
    allowfullscreen: { default: true, parseHTML: () => true },
    'data-params': { default: '{}' },
  }),
  parseHTML: () => [
    {
      tag: 'iframe',
      getAttrs: (element) => (videoFrameAddress(element.getAttribute('src')) ? null : false),
    },
  ],
  renderHTML: ({ HTMLAttributes }) => [
    'div',
    { class: 'iframe-wrapper' },
    ['iframe', { ...HTMLAttributes, sandbox: 'allow-same-origin allow-popups allow-scripts' }],
  ],
})

export const Caption = Node.create({
  name: 'figcaption',
  content: 'inline*',
  marks: '',
  selectable: false,
  draggable: false,
  parseHTML: () => [{ tag: 'figcaption' }],
  renderHTML: () => ['figcaption', 0],
})

const figure = (
  name: 'box_image' | 'box_iframe',
  content: 'image' | 'iframe',
  isValid: (box: Element) => boolean,
) =>
  Node.create({
    name,
    group: 'box',
    content: `${content} figcaption`,
    marks: '',
    atom: true,
    draggable: false,
    isolating: true,
    parseHTML: () => [
      { tag: `figure[data-type="${name}"]`, getAttrs: (element) => (isValid(element) ? null : false) },
    ],
    renderHTML: () => ['figure', { 'data-type': name }, 0],
  })

export const ImageBox = figure('box_image', 'image', (box) => box.querySelector('img[src]') !== null)
export const FrameBox = figure('box_iframe', 'iframe', (box) =>
  Boolean(videoFrameAddress(box.querySelector('iframe')?.getAttribute('src'))),
)

/** A name within a template call. The markup is read as a template, which no name may change. */
const calledName = (attribute: string) => ({
  default: null,
  parseHTML: (element: HTMLElement) => {
    const quoted = element.getAttribute(attribute)
    return quoted === null ? null : readFromTemplate(quoted)
  },
  renderHTML: ({ [attribute]: name }: Record<string, string | null>) =>
    name === null || name === undefined ? {} : { [attribute]: quoteForTemplate(name) },
})

/** The place of a template that the service fills with a row of a data table. */
export const TemplateBox = Node.create({
  name: 'freemarker',
  group: 'box',
  atom: true,
  draggable: false,
  isolating: true,
  marks: '',
  addAttributes: () => ({
    /** The template's name. */
    temp: calledName('temp'),
    /** The data table's file name and the row's id, joined by "|". */
    content: calledName('content'),
  }),
  parseHTML: () => [{ tag: KI_APPLY.front }],
  renderHTML: ({ HTMLAttributes }) => [KI_APPLY.front, HTMLAttributes],
})
