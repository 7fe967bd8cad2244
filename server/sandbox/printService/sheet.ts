import type { PrintItem } from '../../../src/print/service/PrintJob'
import { pixels, wire } from '../../../src/print/service/wire'
import { drawCode } from './codes/draw'
import type { Message } from './message'

/** The sheets in the printer's trays, in mm. */
const papers = [
  { name: 'A4', width: 210, height: 297 },
  { name: '241 × 140 mm', width: 241, height: 140 },
  { name: '241 × 280 mm', width: 241, height: 280 },
]
const millimetre = pixels('1mm')

/** An item ready to be placed, in pixels. The page itself finds out where tables end. */
export interface Placed {
  kind: string
  name: string
  /** Which of the job's pages the item belongs to. */
  group: number
  top: number
  left: number
  width: number
  height: number
  html: string
  css: string
  /** 0 prints once, 1 on every page; 2 and 3 are the page's number and their count. */
  itemType: number
  /** The item, by name or number, after whose end this item is placed. */
  linkedItem: string
  /** How much higher a table continues on the next page. */
  offset2Top: number
}

export interface Sheet {
  task: string
  title: string
  paper: { name: string; width: number; height: number }
  items: Placed[]
}

/** The paper that the job names or was designed for; A4 where it says nothing. */
function paperOf({ page, items }: Message) {
  const askedSize = [page.pagewidth || page.width, page.pageheight || page.height].map(
    (length) => pixels(length) / millimetre,
  )
  // Receipts name no paper, because they are printed on a roll and are as long as their content.
  if (Math.abs(askedSize[0] * millimetre - 1891) < 1) {
    const end = Math.max(...items.map((item) => pixels(item.top) + pixels(item.height)))
    return { name: '小票纸 58 mm', width: 58, height: Math.ceil(end / millimetre) + 8 }
  }
  const paper =
    papers.find(({ width, height }) => Math.abs(width - askedSize[0]) < 2 && Math.abs(height - askedSize[1]) < 2) ??
    papers[0]
  return page.orient === '2' ? { ...paper, width: paper.height, height: paper.width } : paper
}

const escaped = (text: string) => text.replace(/[&<>]/g, (sign) => `&#${sign.charCodeAt(0)};`)
const penStyles = ['solid', 'dashed', 'dotted', 'dashed', 'dashed']

function look(item: PrintItem): string {
  const colour = /^#?\w+$/.exec(String(item.fontcolor ?? ''))?.[0] ?? '#000'
  const pen = `${Number(item.penwidth) || 1}px ${penStyles[Number(item.penstyle)] ?? 'solid'} ${colour}`
  const isUpright = Math.abs(pixels(item.width)) < Math.abs(pixels(item.height))
  if (item.type === wire.kinds.line) return isUpright ? `border-left:${pen}` : `border-top:${pen}`
  if (item.type === wire.kinds.rect) return `border:${pen}`
  if (item.type === wire.kinds.shape) return `border:${pen};${item.shapetype === '3' ? 'border-radius:50%' : ''}`
  if (item.type !== wire.kinds.text) return ''
  const font = String(item.fontname).replace(/[^\w\s\u4e00-\u9fa5-]/g, '')
  return [
    `font:${Number(item.fontsize) || 9}pt/${1.2} "${font}",SimSun,"Noto Serif CJK SC",serif`,
    `text-align:${{ 2: 'center', 3: 'right' }[Number(item.alignment)] ?? 'left'}`,
    Number(item.bold) ? 'font-weight:bold' : '',
    Number(item.italic) ? 'font-style:italic' : '',
    Number(item.underline) ? 'text-decoration:underline' : '',
  ].join(';')
}

function content(item: PrintItem): string {
  const text = String(item.content ?? '')
  if (item.type === wire.kinds.barcode) return drawCode(String(item.shapetype), text)
  if (item.type === wire.kinds.table) return text
  if (item.type === wire.kinds.image)
    return text.startsWith('<') ? text : `<img src="${escaped(text).replaceAll('"', '')}">`
  return escaped(text)
}

/** Turns a message into what the paper's page draws. */
export function sheetOf(message: Message): Sheet {
  const { page, items, task } = message
  const paper = paperOf(message)
  const length = (value: unknown, whole: number) =>
    String(value).endsWith('%') ? (whole * millimetre * parseFloat(String(value))) / 100 : pixels(value) || 0
  const [top, left] = [length(page.top, paper.height), length(page.left, paper.width)]
  return {
    task,
    title: page.printtask || '未命名',
    paper,
    items: items.map((item) => ({
      kind: String(item.type),
      name: String(item.itemname ?? ''),
      group: Number(item.beginpagea) || 0,
      top: top + length(item.top, paper.height),
      left: left + length(item.left, paper.width),
      width: Math.abs(length(item.width, paper.width)),
      height: Math.abs(length(item.height, paper.height)),
      html: content(item),
      css: look(item),
      itemType: Number(item.itemtype) || 0,
      linkedItem: String(item.linkeditem ?? ''),
      offset2Top: Number(item.offset2top) || 0,
    })),
  }
}
