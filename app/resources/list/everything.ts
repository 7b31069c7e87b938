/** The place of a page that holds the whole list, for choices among all entries. */
export const EVERYTHING = { p: 1, size: 100_000 }
