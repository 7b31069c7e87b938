/** Folders of `app` whose subfolders are web pages of their own, each with a `page.ts` as its entry. */
export const PAGE_FOLDERS = ['gadget']
/** Pages for developers only, which no release has. */
export const PAGES_FOR_DEVELOPERS = ['gallery']

/** Folders of `app` whose HTML files are the pages of the web site; those of `www` lie at its root. */
export const SITE_FOLDERS = ['www', 'mobile', 'usercomment', 'writein']
