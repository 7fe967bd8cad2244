import { readFileSync } from 'node:fs'
import type { Fields } from '../service'
import type { World } from './index'

/** A template in the list of a bill type. Its text is loaded by the id of its file. */
interface PrintTemplate {
  id: number
  templateName: string
  templateFileId: number
  isDefault: boolean
}

const files: Record<number, string> = {
  701: 'transferOutA4',
  702: 'transferOutForm',
  703: 'transferIn',
  704: 'allocation',
  709: 'delivery',
}
/** One design for bills of other receipts and issues of goods, with the words and fields that differ, by file. */
const otherGoods: Record<number, [title: string, stock: string, qty: string]> = {
  705: ['其它出库单', 'outStockName', 'outQty'],
  706: ['其它入库单', 'inStockName', 'inQty'],
  707: ['其它出库申请单', 'outStockName', 'qty'],
  708: ['其它入库申请单', 'inStockName', 'qty'],
}
const template = (templateFileId: number, templateName: string, isDefault = true): PrintTemplate => ({
  id: templateFileId - 600,
  templateName,
  templateFileId,
  isDefault,
})

/** The templates that the retailer has designed for each kind of bill. */
export const printTemplates = {
  transferOut: [template(702, '调拨出库单 241×140', false), template(701, '调拨出库单 A4（尺码矩阵）')],
  transferIn: [template(703, '调拨入库单 A4')],
  allocation: [template(704, '调拨申请单 A4')],
  delivery: [template(709, '发货单 A4')],
  otherOut: [template(705, '其它出库单 A4')],
  otherIn: [template(706, '其它入库单 A4')],
  otherOutReq: [template(707, '其它出库申请单 A4')],
  otherInReq: [template(708, '其它入库申请单 A4')],
}

const read = (name: string) => readFileSync(new URL(`./printTemplates/${name}.txt`, import.meta.url), 'utf8')

/** Places a text or a barcode on a label, which is drawn on a grid of dots. */
const label = (type: string, left: number, top: number, field: string, title?: string) => ({
  printElementType: { type },
  options: { left, top, title, field, ...(type === 'barcode' && { height: 70 }) },
})
const goodsLabel = () =>
  JSON.stringify({
    panels: [
      {
        printElements: [
          label('text', 20, 20, 'productName', '品名'),
          label('text', 20, 60, 'brandName', '品牌'),
          label('text', 250, 60, '01', '功效'),
          label('text', 20, 100, 'productCode', '货号'),
          label('barcode', 20, 150, 'barcode'),
        ],
      },
    ],
  })

const priceLabel = () =>
  JSON.stringify({
    panels: [
      {
        printElements: [
          label('text', 20, 20, 'productName', '品名'),
          label('text', 20, 60, 'Color', '颜色'),
          label('text', 250, 60, 'productCode', '货号'),
          label('text', 20, 110, 'retailPrice', '零售价 ¥'),
          label('barcode', 20, 170, 'barcode'),
        ],
      },
    ],
  })

/** What labels may look like. Those of type 0 are for the office's own printers. */
export const labelTemplates = [
  { id: 610, templateName: '价签 60×40', templateType: 1 },
  { id: 598, templateName: '商品标签 60×40', templateType: 1 },
  { id: 611, templateName: '吊牌 A4', templateType: 0 },
]

/** The log of labels that have been printed. */
export const printedLabels = (world: Pick<World, 'keep'>) => world.keep('printedLabels', (): Fields[] => [])

export function templateText(fileId: number): string | undefined {
  if (fileId === 598) return goodsLabel()
  if (fileId === 610) return priceLabel()
  const [title, stock, qty] = otherGoods[fileId] ?? []
  if (title)
    return read('otherGoods').replaceAll('{title}', title).replaceAll('{stock}', stock).replaceAll('{qty}', qty)
  return files[fileId] && read(files[fileId])
}

export const receiptText = () => read('receipt')
