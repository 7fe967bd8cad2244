import { readFileSync } from 'node:fs'

/** A template as a bill type's list offers it; its text is asked for by the id of its file. */
interface PrintTemplate {
  id: number
  templateName: string
  templateFileId: number
  isDefault: boolean
}

const files: Record<number, string> = { 701: 'transferOutA4', 702: 'transferOutForm', 703: 'transferIn', 704: 'allocation' }
const template = (templateFileId: number, templateName: string, isDefault = true): PrintTemplate => ({
  id: templateFileId - 600, templateName, templateFileId, isDefault,
})

/** What the retailer has designed for each kind of bill. */
export const printTemplates = {
  transferOut: [template(702, '调拨出库单 241×140', false), template(701, '调拨出库单 A4（尺码矩阵）')],
  transferIn: [template(703, '调拨入库单 A4')],
  allocation: [template(704, '调拨申请单 A4')],
}

export function templateText(fileId: number): string | undefined {
  const name = files[fileId]
  return name && readFileSync(new URL(`./printTemplates/${name}.txt`, import.meta.url), 'utf8')
}

/** Receipts of the till, by paper. */
export const receiptTemplates = [
  { id: 81, templateName: '销售小票', templateSize: '58 mm', isDefault: true },
  { id: 82, templateName: '销售小票（宽）', templateSize: '80 mm', isDefault: false },
]
