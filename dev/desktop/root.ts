import { dirname, join, relative, resolve } from 'node:path'

/** The repository: these sources and every bundle in `.cache` lie two folders below it. */
export const root = resolve(import.meta.dirname, '../..')

const program = resolve(process.argv[1] ?? '.')
/** A release lies outside of the repository, with all that it needs beside its program. */
export const isPackaged = relative(root, program).startsWith('..')
export const appFolder = isPackaged ? dirname(program) : join(root, 'dist')
