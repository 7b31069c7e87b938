import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { createCaller } from '../dev/service/caller'
import { outsideFile } from '../dev/service/outside'
import { startKivo } from './harness'

const kivo = await startKivo()
const me = kivo.accounts[0]!
const CLOUD_ALBUM = 104

test('a clip of the cloud album becomes a file on this computer', async () => {
  const owner = createCaller(kivo.service.origin, me)
  await owner('/island/gadget/install', { islandId: 1001, gadgetId: CLOUD_ALBUM })
  const { page, profile } = await kivo.open(me.nickName)
  await page.getByRole('navigation').getByRole('button', { name: '云隙冒险团' }).click()
  await page.getByRole('treeitem', { name: '云相册' }).click()
  const album = page.frameLocator('iframe[name=gadget]')
  await album.getByRole('button', { name: '下载' }).first().click()
  await album.getByText('已保存至相册').waitFor()

  const folder = join(profile, 'downloads')
  const [name = ''] = await readdir(folder)
  expect(name).toMatch(/\.mp4$/)
  expect(await readFile(join(folder, name))).toEqual(outsideFile('/island/switch_cloud.mp4')!.bytes)
})
