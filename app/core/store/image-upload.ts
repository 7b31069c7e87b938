import { editResourceImg, RESOURCE_TYPE } from '../api'
import { STORAGE_UID } from '../constants'
import { openers } from '../popups/openers'
import { sessionValues } from '../storage'
import type { StoreModule } from './frame'

/** The most pictures that one selection may queue. */
export const UPLOAD_COUNT_LIMIT = 1000
export const UPLOAD_STATUS = { waiting: 1, uploading: 2, success: 3, fail: 4, canceled: 5 } as const

/** A picked picture on its way into an island's library. */
export interface PickedImage {
  /** A UUID. */
  id: string
  file: File
  islandId: number
}

export interface UploadItem extends PickedImage {
  percent: number
  /** An `UPLOAD_STATUS` value. */
  status: number
  /** Where the picture is stored, once the library has it. */
  url: string
  errMsg: string
}

export interface ImageUploadState {
  /** The newest selection first. */
  fileList: UploadItem[]
  /** The progress popup is open. */
  showDialog: boolean
}

export interface ImageUploadMutations {
  PUSH_FILES(items: PickedImage[]): void
  UPDATE_UPLOAD(change: Partial<UploadItem> & Pick<UploadItem, 'id'>): void
  END_UPLOAD(): void
}

export interface ImageUploadActions {
  /** Queues the items, if any, and uploads the next one that waits; each that ends starts the next. */
  START_UPLOAD(items?: PickedImage[]): Promise<void>
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : '')

export const imageUpload: StoreModule<ImageUploadState, ImageUploadMutations, ImageUploadActions> = {
  state: () => ({ fileList: [], showDialog: false }),
  mutations: {
    PUSH_FILES(state, items) {
      const added = items.map((item) => ({
        ...item,
        percent: 0,
        status: UPLOAD_STATUS.waiting,
        url: '',
        errMsg: '',
      }))
      state.fileList = [...added, ...state.fileList]
      if (state.showDialog) return
      state.showDialog = true
      void openers.popupUploading()
    },
    UPDATE_UPLOAD(state, { id, ...fields }) {
      // Once the popup is closed the item is no longer there.
      Object.assign(state.fileList.find((item) => item.id === id) ?? {}, fields)
    },
    END_UPLOAD(state) {
      state.fileList = []
      state.showDialog = false
    },
  },
  actions: {
    async START_UPLOAD({ state, commit, dispatch }, items) {
      console.log('START_UPLOAD')
      if (items) commit('PUSH_FILES', items)
      const next = state.fileList.find(({ status }) => status === UPLOAD_STATUS.waiting)
      if (!next) return
      const { id, file, islandId } = next
      const uid = sessionValues().getItem(STORAGE_UID)
      commit('UPDATE_UPLOAD', { id, status: UPLOAD_STATUS.uploading })
      try {
        const { ossUpload, OSS_BUCKET_TYPE } = await import('../utils/upload')
        const url = await ossUpload(file, {
          type: RESOURCE_TYPE.pic,
          bucketType: OSS_BUCKET_TYPE.sitResourcePic,
          islandId,
          useMd5Name: false,
          progress: ({ percent }) => commit('UPDATE_UPLOAD', { id, percent }),
        })
        if (uid !== sessionValues().getItem(STORAGE_UID)) throw new Error('somebody else has signed in')
        await editResourceImg({ fileName: file.webkitRelativePath || file.name, fileUrl: url, islandId })
        commit('UPDATE_UPLOAD', { id, status: UPLOAD_STATUS.success, url })
      } catch (error) {
        console.warn('uploadMultipleFile fail', error)
        commit('UPDATE_UPLOAD', { id, status: UPLOAD_STATUS.fail, errMsg: messageOf(error) })
      }
      await dispatch('START_UPLOAD')
    },
  },
  getters: {},
}
