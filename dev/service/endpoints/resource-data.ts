import { ITEM, PERMISSION, STATUS } from '../codes'
import { readCsv } from '../csv'
import { refuse, type Call, type Endpoints } from '../http'
import { channelFor, islandFor } from '../lookup'
import { numberedPage } from '../paging'
import { newPost, posts } from '../posts'
import { facesIn } from '../records'
import { tableChannels, type TableChannel, type TableRow } from '../resource-channels'
import { renderTemplate } from '../template'
import type { Island } from '../types'
import { perWorld } from '../world'
import { resources } from './resources'

const RESOURCE_CHANNEL = 6
const NEEDED = -1015
const IMPORT = { waiting: 0, queued: 100, parsing: 101, failed: 200, done: 300 }
const STEP_MS = 1000
const PUBLISH_STEPS = 10
const PUBLISH_STEP_MS = 200
const TEMPLATE_PAUSE_MS = 2 * 3_600_000

const ACTION = { added: 1, changed: 2, deleted: 3 }
const TARGET = { picture: 1, table: 2, template: 3 }

interface Picture {
  id: number
  fileName: string
  fileUrl: string
}
const pictures = perWorld(() => new Map<number, Picture[]>())

interface Line {
  islandId: number
  type: number
  targetType: number
  targetName: string
  createTime: number
  uid: number
}
const lines = perWorld((): Line[] => [])

function record(
  { user, world }: Call,
  islandId: number,
  type: number,
  targetType: number,
  targetName: string,
) {
  lines(world).unshift({ islandId, type, targetType, targetName, createTime: Date.now(), uid: user.uid })
}

const managed = (call: Call) => islandFor(call, PERMISSION.MANAGE_RES | PERMISSION.ADMINISTRATOR)

function keptOf(call: Call, island: Island) {
  const known = resources(call.world).get(island.id) ?? { templates: [], tables: [] }
  resources(call.world).set(island.id, known)
  return known
}

/** The island that the caller manages and that has this row. */
function findOwned<T extends { id: number }>(call: Call, listOf: (island: Island) => T[]) {
  const id = Number(call.fields.id)
  const island = [...call.world.islands.values()].find((one) => listOf(one).some((row) => row.id === id))
  if (!island) refuse(STATUS.refused, '已被删除')
  managed({ ...call, fields: { islandId: String(island.id) } })
  const rows = listOf(island)
  return { island, rows, row: rows.find((one) => one.id === id)! }
}

type Table = ReturnType<typeof keptOf>['tables'][number]

function rowsIn(call: Call, fileUrl: string): TableRow[] {
  const file = call.storage.get(new URL(fileUrl).pathname)
  const [heads = [], ...cells] = readCsv(file ? Buffer.from(file.bytes).toString() : '')
  return cells.map((row) => Object.fromEntries(heads.map((head, place) => [head, row[place] ?? ''])))
}

/** Reads a table in steps, each of which the manager's client hears of. */
function importTable(call: Call, table: Table) {
  const { fileName, fileUrl = '' } = table
  let problem = /\.csv$/i.test(fileName) ? '' : '本地服务只读取 .csv 文件'
  if (fileName.includes('bad')) problem = '表格格式不正确'
  const rows = problem ? [] : rowsIn(call, fileUrl)
  if (!problem && !rows[0]?.ID) problem = '表格缺少 ID 列'
  const steps = [IMPORT.queued, IMPORT.parsing, problem ? IMPORT.failed : IMPORT.done]
  for (const [place, importStatus] of steps.entries()) {
    const step = () => {
      table.importStatus = importStatus
      if (importStatus === IMPORT.done) table.rows = rows
      if (importStatus === IMPORT.failed) table.importFailReason = problem
      const item = { tableId: String(table.id), importStatus, message: problem }
      call.publish.user(call.user.uid, ITEM.tableImport, item)
    }
    call.world.doLater(step, (place + 1) * STEP_MS, place === steps.length - 1)
  }
}

const NAMES = /<@KiApply temp="([^"]*)" content="[^"]*"><\/@KiApply>/g
const unquote = (name: string) =>
  name.replace(/\\x([\da-f]{4})/g, (_, code: string) => String.fromCharCode(Number.parseInt(code, 16)))

/** The channel with what was set up for it; a first call begins the set-up. */
function channelOf(call: Call) {
  const { island, channel } = channelFor(call, PERMISSION.MANAGE_RES | PERMISSION.ADMINISTRATOR)
  const fresh: TableChannel = {
    tableId: 0,
    templateId: 0,
    orderConfigJson: '',
    filterConfigJson: '',
    isRunning: false,
    isFirst: false,
    appliedAt: 0,
    rows: new Map(),
  }
  const state = tableChannels(call.world).get(channel.id) ?? fresh
  tableChannels(call.world).set(channel.id, state)
  const { tables, templates } = keptOf(call, island)
  return { island, channel, state, templates, table: tables.find(({ id }) => id === state.tableId) }
}

/** Does the rows bit by bit and tells how far it is. */
function work(call: Call, state: TableChannel, rows: TableRow[], make: (row: TableRow) => void) {
  const channelId = String(call.fields.channelId)
  const size = Math.max(1, Math.ceil(rows.length / PUBLISH_STEPS))
  state.isRunning = true
  state.isFirst = state.rows.size === 0
  const next = (start: number) => {
    for (const row of rows.slice(start, start + size)) make(row)
    const processedNum = Math.min(start + size, rows.length)
    if (processedNum >= rows.length) state.isRunning = state.isFirst = false
    call.publish.user(call.user.uid, ITEM.batchPublish, { channelId, processedNum, total: rows.length })
    if (state.isRunning) goOn(processedNum)
  }
  const goOn = (start: number) =>
    call.world.doLater(() => next(start), PUBLISH_STEP_MS, start + size >= rows.length)
  goOn(0)
}

const keyOf = (state: TableChannel, ID: string | undefined) =>
  [...state.rows].find(([, row]) => row.ID === ID)
const changedRows = (state: TableChannel, rows: TableRow[] = []) => {
  const published = new Map([...state.rows.values()].map((row) => [row.ID, JSON.stringify(row)]))
  return rows.filter((row) => published.get(row.ID) !== JSON.stringify(row))
}

/** The texts of a channel's last publication, by its id. */
const texts = perWorld(() => new Map<number, { title: string; body: string }>())

function publishRow(call: Call, place: ReturnType<typeof channelOf>, row: TableRow) {
  const { island, channel, state, templates } = place
  const { title = '', body = '' } = texts(call.world).get(channel.id) ?? {}
  const fill = (text: string) => renderTemplate(text, { ...row, data: row })
  const richContent = body.replace(NAMES, (_, name: string) =>
    fill(templates.find((template) => template.name === unquote(name))?.html ?? ''),
  )
  const fields = { title: fill(title), richContent, content: Object.values(row).join(' ') }
  const [known] = keyOf(state, row.ID) ?? []
  const post =
    posts(call.world).find(({ ids }) => ids === known) ??
    newPost(call.world, { uid: call.user.uid, islandId: island.id, channelId: channel.id })
  Object.assign(post, fields)
  if (!known) posts(call.world).push(post)
  state.rows.set(post.ids, row)
}

export const resourceData: Endpoints = {
  '/island/resource/excel/edit'(call) {
    const { id, fileName = '', fileUrl = '' } = call.fields
    const island = managed(call)
    const { tables } = keptOf(call, island)
    const known = tables.find((table) => table.id === Number(id))
    const table = known ?? { id: call.world.nextNumber(), fileName, rows: [] }
    Object.assign(table, { fileName, fileUrl, importStatus: IMPORT.waiting, importFailReason: '' })
    if (!known) tables.unshift(table)
    importTable(call, table)
    record(call, island.id, known ? ACTION.changed : ACTION.added, TARGET.table, fileName)
    return { toast: '替换成功，请到资料频道管理中更新数据' }
  },
  '/island/resource/excel/delete'(call) {
    const { island, rows, row } = findOwned(call, ({ id }) => resources(call.world).get(id)?.tables ?? [])
    if ([...tableChannels(call.world).values()].some(({ tableId }) => tableId === row.id))
      refuse(NEEDED, '该表格正被资料频道使用，无法删除')
    rows.splice(rows.indexOf(row), 1)
    record(call, island.id, ACTION.deleted, TARGET.table, row.fileName)
  },
  '/island/resource/img/list'(call) {
    const { fileName = '', p, size } = call.fields
    const found = (pictures(call.world).get(managed(call).id) ?? []).filter((one) =>
      one.fileName.includes(fileName),
    )
    return numberedPage(found, p, Number(size) || 20)
  },
  '/island/resource/img/edit'(call) {
    const { fileName = '', fileUrl = '' } = call.fields
    const { id: islandId } = managed(call)
    const known = pictures(call.world).get(islandId) ?? []
    pictures(call.world).set(islandId, [{ id: call.world.nextNumber(), fileName, fileUrl }, ...known])
    record(call, islandId, ACTION.added, TARGET.picture, fileName)
  },
  '/island/resource/img/delete'(call) {
    const { island, rows, row } = findOwned(call, ({ id }) => pictures(call.world).get(id) ?? [])
    rows.splice(rows.indexOf(row), 1)
    record(call, island.id, ACTION.deleted, TARGET.picture, row.fileName)
  },
  '/island/resource/template/pre': ({ world }) => ({
    list: ['图文卡片', '属性表'].map((name) => ({
      name,
      imgUrl: `${world.origin}/picture/photo/${encodeURIComponent(name)}.png`,
      html: '<article><h1>${data.名称}</h1><p>${data.来源}</p></article>',
      css: 'article { padding: 16px }',
    })),
  }),
  '/island/resource/template/delete'(call) {
    const { island, rows, row } = findOwned(call, ({ id }) => resources(call.world).get(id)?.templates ?? [])
    if ([...tableChannels(call.world).values()].some(({ templateId }) => templateId === row.id))
      refuse(NEEDED, '该模板正被资料频道使用，无法删除')
    rows.splice(rows.indexOf(row), 1)
    record(call, island.id, ACTION.deleted, TARGET.template, row.name)
  },
  '/page/template/{islandId}/genByTable'(call) {
    const { tables } = keptOf(call, managed(call))
    const [row = {}] = tables.find(({ id }) => id === Number(call.fields.tableId))?.rows ?? []
    const cells = Object.keys(row).map((name) => `  <p>${name}：\${data.${name}}</p>`)
    return {
      template: { html: `<article>\n${cells.join('\n')}\n</article>`, css: 'article { padding: 16px }' },
    }
  },
  '/island/resource/action/record'(call) {
    const { actionType, targetType, p, size } = call.fields
    const island = managed(call)
    const found = lines(call.world).filter(
      (line) =>
        line.islandId === island.id &&
        (!actionType || line.type === Number(actionType)) &&
        (!targetType || line.targetType === Number(targetType)),
    )
    const rows = found.map((line) => ({ ...facesIn(call.world, island, line.uid), ...line }))
    return numberedPage(rows, p, Number(size) || 10)
  },

  '/island/v4/islands/{islandId}/channel/resources'(call) {
    const { query = '', p, size } = call.fields
    const island = managed(call)
    const { tables, templates } = keptOf(call, island)
    const rows = island.channels
      .filter(({ type, title }) => type === RESOURCE_CHANNEL && title.includes(query))
      .map(({ id, title }) => {
        const state = tableChannels(call.world).get(id)
        return {
          id,
          channelName: title,
          tableId: state?.tableId ?? 0,
          tableName: tables.find((table) => table.id === state?.tableId)?.fileName ?? '',
          itemTemplateId: state?.templateId ?? 0,
          templateName: templates.find((template) => template.id === state?.templateId)?.name ?? '',
          articleNum: state && !state.isFirst ? state.rows.size : 0,
          publishStatus: Number(state?.isRunning ?? false),
        }
      })
    return numberedPage(rows, p, Number(size) || 10)
  },
  '/g/v1/island/res/channel/conf/publish'(call) {
    const { tableId, templateId, orderConfigJson, filterConfigJson } = call.fields
    const { state } = channelOf(call)
    if (tableId) state.tableId = Number(tableId)
    if (templateId) state.templateId = Number(templateId)
    state.orderConfigJson = orderConfigJson ?? state.orderConfigJson
    state.filterConfigJson = filterConfigJson ?? state.filterConfigJson
  },
  '/g/v1/article/res/table/columns'(call) {
    const { state, island } = channelOf(call)
    const { tables } = keptOf(call, island)
    const [row = {}] = tables.find(({ id }) => id === Number(call.fields.tableId))?.rows ?? []
    return {
      columnList: Object.keys(row).map((name) => ({ colKey: name, name })),
      orderJsonStr: state.orderConfigJson,
      filterJsonStr: state.filterConfigJson,
    }
  },
  '/g/v1/article/batch/publish'(call) {
    const place = channelOf(call)
    const { templateTitle: title = '', templateText: body = '' } = call.fields
    if (!place.table?.rows.length) refuse(STATUS.refused, '表格没有数据')
    texts(call.world).set(place.channel.id, { title, body })
    place.state.appliedAt = Date.now()
    work(call, place.state, place.table.rows, (row) => publishRow(call, place, row))
  },
  '/g/v1/article/batch/difference/info'(call) {
    const { state, table } = channelOf(call)
    const left = state.appliedAt + TEMPLATE_PAUSE_MS - Date.now()
    return {
      affectTotalNum: changedRows(state, table?.rows).length,
      updateAllRemainTs: Math.max(0, Math.ceil(left / 1000)),
    }
  },
  '/g/v1/article/batch/update'(call) {
    const place = channelOf(call)
    const isForAll = Number(call.fields.forceUpdateAll) === 1
    const rows = isForAll ? (place.table?.rows ?? []) : changedRows(place.state, place.table?.rows)
    if (!rows.length) refuse(STATUS.refused, '数据无变动，无法更新')
    if (isForAll) place.state.appliedAt = Date.now()
    work(call, place.state, rows, (row) => publishRow(call, place, row))
    return { message: '' }
  },
}
