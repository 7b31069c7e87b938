import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, posix, win32 } from 'node:path'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { answerAppFile, fileInFolder } from './app-files'

let folder: string
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'kivo-app-'))
  mkdirSync(join(folder, 'ui'))
  mkdirSync(join(folder, 'ui-private'))
  for (const file of ['ui/index.html', 'ui/图 1.PNG', 'ui/app.JS', 'secret.json', 'ui-private/secret.json'])
    writeFileSync(join(folder, file), file)
})
afterAll(() => rmSync(folder, { recursive: true }))

describe('the app scheme', () => {
  it.each([
    ['app://./index.html?a=1#/channel', 200, 'text/html'],
    ['app://./app.JS', 200, 'text/javascript'],
    ['app://./%E5%9B%BE%201.PNG', 200, null],
    ['app://./missing.html', 404, null],
    ['app://./../secret.json', 404, null],
    ['app://./%2e%2e/secret.json', 404, null],
    ['app://./..%2Fsecret.json', 404, null],
    ['app://./..%2Fui-private%2Fsecret.json', 404, null],
    ['app://./%00', 404, null],
    ['app://./%', 404, null],
  ])('answers %s with %i', async (address, status, type) => {
    const response = await answerAppFile(join(folder, 'ui'), address)
    expect([response.status, response.headers.get('content-type')]).toEqual([status, type])
    if (status === 404) expect(await response.text()).toBe('')
    expect(response.headers.get('content-security-policy')).toContain("default-src 'none'")
    expect(response.headers.has('document-isolation-policy')).toBe(!address.includes('/index.html'))
  })

  it('lets the window keep what never changes', async () => {
    mkdirSync(join(folder, 'ui/assets'))
    writeFileSync(join(folder, 'ui/assets/index-B34HeVeC.js'), '')
    const kept = async (path: string) =>
      (await answerAppFile(join(folder, 'ui'), `app://./${path}`)).headers.get('cache-control')
    expect(await kept('assets/index-B34HeVeC.js')).toContain('immutable')
    expect(await kept('index.html')).toBeNull()
  })

  it.each([
    [posix, '/opt/kivo/ui', '..%2F..%2Fetc%2Fpasswd'],
    [posix, '/opt/kivo/ui', '..%2Fui2%2Fa'],
    [win32, 'C:\\Kivo\\ui', '..%5C..%5CWindows%5Cwin.ini'],
    [win32, 'C:\\Kivo\\ui', '..%2FC:%5CWindows'],
  ])('never names a file outside its folder', (path, root, address) => {
    expect(fileInFolder(root, `app://./${address}`, path)).toBeUndefined()
  })
})
