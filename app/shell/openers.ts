import type { PopupOpeners } from '@/core/openers'

/** Popups of the subjects; each loads its component when it is first opened. */
export const subjectOpeners = {} satisfies Partial<PopupOpeners>
