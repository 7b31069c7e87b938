import { apiClient, path } from '../requests/http'
import { once } from '../requests/outcome'
import { parseField } from '../requests/records'
import type { Id, InIsland } from './common'

/** A custom emoji of an island or of the user; `resourceInfo` is JSON text. */
export interface Expression {
  id: number
  sort: number
  status: number
  resourceInfo: string
}

/** The emoji pack of an island. */
export interface ExpressionPack {
  id: number
  title: string
  coverUrl: string
}

export const getIslandExpressions = ({ islandId }: InIsland) =>
  apiClient.post<{ list: Expression[] }>(path`/islandExpression/${islandId}/all/expressions`)
/** The packs of all joined islands. */
export const getJoinedIslandExpressions = () =>
  apiClient.post<{ list: ExpressionPack[] }>('/islandExpression/listJoined')
/** The service may write the JSON text in its own way. */
const pictureIn = (resourceInfo: string) => parseField<{ resourceUrl?: string }>(resourceInfo, {}).resourceUrl
const newPicture = (
  { resourceInfo }: { resourceInfo: string },
  read: () => Promise<{ list: Expression[] }>,
) => ({
  read: async () => (await read()).list.map((one) => ({ ...one, picture: pictureIn(one.resourceInfo) })),
  shown: { picture: pictureIn(resourceInfo) },
  replyOf: (simpleExpression: Expression) => ({ simpleExpression }),
})
export const createIslandExpression = /* @__PURE__ */ once(
  (fields: InIsland & { resourceInfo: string; sort?: number }) =>
    apiClient.post<{ simpleExpression: Expression }>(
      path`/island/v3/islands/${fields.islandId}/expressions/create`,
      fields,
    ),
  ({ islandId, ...fields }) => newPicture(fields, () => getIslandExpressions({ islandId })),
)
/** `expressionArrStr` is the JSON text of a list of `{id, sort}`. */
export const resortIslandExpressions = ({
  islandId,
  expressionArrStr,
}: InIsland & { expressionArrStr: string }) =>
  apiClient.post(path`/island/v3/islands/${islandId}/expressions/resort`, { expressionArrStr })
export const deleteIslandExpressions = (fields: InIsland & { ids: Id }) =>
  apiClient.post(path`/island/v3/islands/${fields.islandId}/expressions/delete`, fields)

// The emoji that the user collected.
export const getUserExpressions = () =>
  apiClient.post<{ list: Expression[] }>('/islandExpression/user/all/expressions')
export const addUserExpression = /* @__PURE__ */ once(
  (fields: { resourceInfo: string; relatedUid?: Id; isFavorite?: number }) =>
    apiClient.post<{ simpleExpression: Expression }>('/islandExpression/user/expression/add', fields),
  (fields) => newPicture(fields, getUserExpressions),
)
export const deleteUserExpressions = (fields: { ids: Id }) =>
  apiClient.post('/islandExpression/user/expression/delete', fields)
export const moveUserExpression = (fields: { expressionArrStr: string }) =>
  apiClient.post('/islandExpression/user/expression/move', fields)
