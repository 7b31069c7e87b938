import type { DataTable, PageTemplate } from '../../../app/core/api'
import type { Endpoints } from '../http'
import { islandOf } from '../lookup'
import { numberedPage } from '../paging'
import { perWorld } from '../world'

type Row = Record<string, string>
interface Resources {
  templates: PageTemplate[]
  tables: (DataTable & { rows: Row[] })[]
}

const row = (ID: string, 名称: string, 等级: string, 来源: string): Row => ({ ID, 名称, 等级, 来源 })

/** The data tables of an island, and the templates that show their rows. */
export const resources = perWorld((world) => {
  const templates = ['装备卡片', '材料清单'].map((name) => ({
    id: world.nextNumber(),
    name,
    html: '<h3>${data.名称}</h3><p>${data.来源}</p>',
    css: '',
  }))
  const table = (fileName: string, rows: Row[]) => ({
    id: world.nextNumber(),
    fileName,
    fileUrl: `${world.origin}/official/files/excel_example.xlsx`,
    importStatus: 300,
    rows,
  })
  const tables = [
    table('潮汐钟楼掉落.xlsx', [
      row('1001', '潮声长弓', '62', '守钟人'),
      row('1002', '回潮法杖', '62', '守钟人'),
      row('1003', '抗寒斗篷', '60', '钟楼宝箱'),
    ]),
    table('材料图鉴.xlsx', [row('1', '雾隐羽毛', '', '雾隐森林'), row('2', '姜汁面', '', '烹饪')]),
  ]
  return new Map<number, Resources>([[1001, { templates, tables }]])
})

export const islandResources: Endpoints = {
  '/island/resource/template/list'(call) {
    const { templates = [] } = resources(call.world).get(islandOf(call).id) ?? {}
    const found = templates.filter(({ name }) => name.includes(call.fields.name ?? ''))
    return numberedPage(found, call.fields.p, Number(call.fields.size) || 20)
  },
  '/island/resource/excel/list'(call) {
    const { tables = [] } = resources(call.world).get(islandOf(call).id) ?? {}
    const found = tables.filter(({ fileName }) => fileName.includes(call.fields.fileName ?? ''))
    const records = found.map(({ rows: _rows, ...record }) => record)
    return numberedPage(records, call.fields.p, Number(call.fields.size) || 20)
  },
  '/g/v1/article/search/excel/rows'(call) {
    const { tableId, keyword = '' } = call.fields
    const { tables = [] } = resources(call.world).get(islandOf(call).id) ?? {}
    const rows = tables.find(({ id }) => id === Number(tableId))?.rows ?? []
    return { dataList: rows.filter((one) => Object.values(one).some((value) => value.includes(keyword))) }
  },
}
