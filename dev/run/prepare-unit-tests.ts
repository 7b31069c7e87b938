export { buildPageGlobals as default } from './build'
