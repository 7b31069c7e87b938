import Dexie, { type Table } from 'dexie'

/** The text that a user has typed into one input and not sent. */
export interface InputDraft {
  draftId: number | string
  type: string
  uid: number
  value?: string
  extraStr?: string
  /** A post's text, kept out of `value` and `extraStr`: those are indexed, which takes long for a long text. */
  post?: { articleTitle: string; richText: string }
}

/** Where a downloaded file was saved. */
export interface LocalFileRecord {
  /** Id of the message, comment or post that carries the file. */
  msgId: number | string
  type: 'channel' | 'chat' | 'articleComment' | 'articleDetail' | 'articleDetailImages'
  path: string
}

/** How loud a user hears another one. */
export interface VoiceVolumeRecord {
  uid: number
  otherUid: number
  volume: number
}

/** A message that the service has not confirmed yet; `value` is its JSON text. */
export interface UnsentMessage {
  type: number | string
  /** Id of the channel or conversation. */
  relatedId: number | string
  uid: number
  tk: string
  createTime: number
  value: string
  /** The file that the message still has to upload, when it lies nowhere on the disk. */
  file?: File
}

class LocalDatabase extends Dexie {
  declare inputDraft: Table<InputDraft, [InputDraft['draftId'], string, number]>
  declare localFile: Table<LocalFileRecord, [LocalFileRecord['msgId'], string]>
  declare voiceVolume: Table<VoiceVolumeRecord, [number, number]>
  declare messageNotSend: Table<
    UnsentMessage,
    [UnsentMessage['type'], UnsentMessage['relatedId'], number, string]
  >

  constructor() {
    super('kivo')
    this.version(1).stores({
      inputDraft: '[draftId+type+uid], value',
      localFile: '[msgId+type], path',
      voiceVolume: '[uid+otherUid], volume',
    })
    this.version(2).stores({ messageNotSend: '[type+relatedId+uid+tk], createTime, value' })
    this.version(3).stores({ inputDraft: '[draftId+type+uid], value, extraStr' })
  }
}

/** The larger records that this machine keeps between starts. */
export const localDatabase = new LocalDatabase()

/** Deletes the whole database and starts the page afresh. */
export async function clearLocalDatabase(): Promise<void> {
  await localDatabase.delete()
  location.reload()
}

type DraftKey = Pick<InputDraft, 'draftId' | 'type' | 'uid'>

export const getInputDraft = ({ draftId, type, uid }: DraftKey) =>
  localDatabase.inputDraft.get([draftId, type, uid])
/** Where the browser can't store a draft the user types on all the same. */
const goOn = (error: unknown) => console.warn('the draft is not kept', error)
export const putInputDraft = (draft: InputDraft) => localDatabase.inputDraft.put(draft).catch(goOn)
export const removeInputDraft = ({ draftId, type, uid }: DraftKey) =>
  localDatabase.inputDraft.delete([draftId, type, uid]).catch(goOn)

export const getLocalFileRecord = ({ msgId, type }: Pick<LocalFileRecord, 'msgId' | 'type'>) =>
  localDatabase.localFile.get([msgId, type])
/** Remembers where a file was saved; an empty path forgets it. */
export const putLocalFileRecord = async (record: LocalFileRecord): Promise<void> => {
  if (record.path) await localDatabase.localFile.put(record)
  else await localDatabase.localFile.delete([record.msgId, record.type])
}
