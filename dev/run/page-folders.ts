/** Folders of `app` whose subfolders are web pages of their own, each with a `page.ts` as its entry. */
export const PAGE_FOLDERS = ['gadget']
