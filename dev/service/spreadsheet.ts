import { zipSync } from 'fflate'
import { escapeMarkup } from '../../app/core/utils/escape-markup'

const OFFICE = 'http://schemas.openxmlformats.org'
const CONTENT = 'application/vnd.openxmlformats-officedocument.spreadsheetml'
const link = (id: string, type: string, target: string) =>
  `<Relationships xmlns="${OFFICE}/package/2006/relationships"><Relationship Id="${id}" ` +
  `Type="${OFFICE}/officeDocument/2006/relationships/${type}" Target="${target}"/></Relationships>`

/** An `.xlsx` workbook with one sheet of texts. */
export function spreadsheet(rows: (string | number)[][]): Buffer {
  const cell = (text: string | number) =>
    `<c t="inlineStr"><is><t xml:space="preserve">${escapeMarkup(String(text))}</t></is></c>`
  const data = rows.map((row) => `<row>${row.map(cell).join('')}</row>`).join('')
  const files = {
    '[Content_Types].xml':
      `<Types xmlns="${OFFICE}/package/2006/content-types">` +
      `<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>` +
      `<Override PartName="/workbook.xml" ContentType="${CONTENT}.sheet.main+xml"/>` +
      `<Override PartName="/sheet.xml" ContentType="${CONTENT}.worksheet+xml"/></Types>`,
    '_rels/.rels': link('book', 'officeDocument', 'workbook.xml'),
    '_rels/workbook.xml.rels': link('sheet', 'worksheet', 'sheet.xml'),
    'workbook.xml':
      `<workbook xmlns="${OFFICE}/spreadsheetml/2006/main" xmlns:r="${OFFICE}/officeDocument/2006/relationships">` +
      `<sheets><sheet name="Sheet1" sheetId="1" r:id="sheet"/></sheets></workbook>`,
    'sheet.xml': `<worksheet xmlns="${OFFICE}/spreadsheetml/2006/main"><sheetData>${data}</sheetData></worksheet>`,
  }
  const bytes = Object.entries(files).map(([name, text]) => [name, Buffer.from(text)])
  return Buffer.from(zipSync(Object.fromEntries(bytes)))
}
