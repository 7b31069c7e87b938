import { resolve } from 'node:path'

/** The repository: these sources and every bundle in `.cache` lie two folders below it. */
export const root = resolve(import.meta.dirname, '../..')
