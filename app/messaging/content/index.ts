export { MsgContent, MsgLine } from './MsgContent'
