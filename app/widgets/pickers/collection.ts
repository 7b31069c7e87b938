import { ref } from 'vue'
import {
  addUserExpression,
  deleteUserExpressions,
  getUserExpressions,
  moveUserExpression,
  RESOURCE_TYPE,
} from '@/core/api'
import { explainFailure, latest } from '@/core/requests'
import { toEmoji, type Emoji } from '@/core/store/emoji'
import { toast } from '@/core/utils/feedback'
import { imageSize } from '@/core/utils/images'
import { ossUpload } from '@/core/utils/upload'

const MAX_BYTES = 1024 * 1024

/** The pictures that the user collected as emoji. */
export function useCollection() {
  const pictures = ref<Emoji[]>()
  const request = latest()

  async function load() {
    const reply = await request.run(getUserExpressions)
    if (reply) pictures.value = reply.value.list.map(toEmoji)
  }

  async function add(file: File) {
    if (file.size > MAX_BYTES) return toast('图片大小超出限制')
    const resourceUrl = await ossUpload(file)
    const resource = {
      ...(await imageSize(resourceUrl)),
      resourceUrl,
      hide: 0,
      isOriginalPhoto: 0,
      fileName: file.name,
      resourceType: RESOURCE_TYPE.pic,
      size: file.size,
    }
    const { simpleExpression } = await addUserExpression({ resourceInfo: JSON.stringify(resource) })
    pictures.value = [toEmoji(simpleExpression), ...(pictures.value ?? [])]
  }

  async function remove(picture: Emoji) {
    const list = pictures.value ?? []
    const place = list.findIndex(({ id }) => id === picture.id)
    pictures.value = list.toSpliced(place, 1)
    try {
      await deleteUserExpressions({ ids: picture.id })
    } catch (error) {
      explainFailure(error)
      pictures.value = pictures.value.toSpliced(place, 0, picture)
    }
  }

  async function moveToFront(picture: Emoji) {
    const before = pictures.value ?? []
    const others = before.filter(({ id }) => id !== picture.id)
    pictures.value = [picture, ...others].map((entry, index) => ({ ...entry, sort: before.length - index }))
    const order = pictures.value.map(({ id, sort }) => ({ id, sort }))
    try {
      await moveUserExpression({ expressionArrStr: JSON.stringify(order) })
    } catch (error) {
      explainFailure(error)
      pictures.value = before
    }
  }

  return { pictures, load, add, remove, moveToFront }
}
