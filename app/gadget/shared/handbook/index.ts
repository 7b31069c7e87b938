/** Pieces of the handbook's lists. */
export { ZuSearch as ZuHandbookSearch } from '../../kit'
export { default as SelectCond } from './SelectCond.vue'
export { default as ZuBottomFixedBtn } from './ZuBottomFixedBtn.vue'
