export { linkAddress, parseUrls } from './links'
export { messageMarkdown } from './markdown'
export { MsgContent, MsgLine } from './MsgContent'
