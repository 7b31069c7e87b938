const files = import.meta.glob<string>('./icons/*.svg', { query: '?raw', import: 'default', eager: true })

/** The markup of each icon by its name. */
export const icons: Record<string, string> = Object.fromEntries(
  Object.entries(files).map(([file, markup]) => [file.slice('./icons/'.length, -'.svg'.length), markup]),
)
