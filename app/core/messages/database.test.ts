import 'fake-indexeddb/auto'
import Dexie from 'dexie'
import { expect, it } from 'vitest'
import { getInputDraft, getLocalFileRecord, localDatabase, putLocalFileRecord } from './database'

it('opens a database of the first version and keeps its drafts', async () => {
  const first = new Dexie('kivo')
  first.version(1).stores({
    inputDraft: '[draftId+type+uid], value',
    localFile: '[msgId+type], path',
    voiceVolume: '[uid+otherUid], volume',
  })
  const draft = { draftId: 70, type: 'channel', uid: 42, value: 'half a sentence' }
  await first.table('inputDraft').put(draft)
  first.close()

  await expect(getInputDraft(draft)).resolves.toEqual(draft)
  expect(localDatabase.inputDraft.schema.idxByName).toHaveProperty('extraStr')

  const unsent = (tk: string, createTime: number) => ({
    type: 'channel',
    relatedId: 70,
    uid: 42,
    tk,
    createTime,
    value: '{}',
  })
  await localDatabase.messageNotSend.bulkPut([unsent('a', 1), unsent('b', 2), unsent('c', 3), unsent('b', 2)])
  const between = await localDatabase.messageNotSend.where('createTime').between(2, 3, true, true).toArray()
  expect(between.map(({ tk }) => tk)).toEqual(['b', 'c'])
})

it('forgets where a file was saved when it is given an empty path', async () => {
  const key = { msgId: '9007199254740993', type: 'chat' } as const
  await putLocalFileRecord({ ...key, path: '/tmp/a.png' })
  await expect(getLocalFileRecord(key)).resolves.toMatchObject({ path: '/tmp/a.png' })
  await putLocalFileRecord({ ...key, path: '' })
  await expect(getLocalFileRecord(key)).resolves.toBeUndefined()
})
