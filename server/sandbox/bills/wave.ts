import { billsOf, next } from '../engine/bills'
import type { Bill, Line } from '../engine/kind'
import { isOwn } from '../engine/ownership'
import { applyStep } from '../engine/review'
import { changeOpen } from '../engine/save'
import { goodsOf, stockName, total } from '../engine/views'
import { refuse, type Fields, type Request } from '../service'
import type { World } from '../world'
import { transferIn, transferOut } from './transfer'
import { businessStatus, differingLines } from './transferSides'

interface WaveLine {
  bill: Bill
  /** The line at the time of packing. Find the transfer's own line by its id, since each save replaces it. */
  line: Line
  receiptQty: number
  codes: string[]
}

interface WaveBox {
  id: number
  boxCode: string
  createdTime: string
  /** 0 to be received, 2 received. */
  status: 0 | 2
  lines: WaveLine[]
}

/** Boxes that travel together, with the transfers in them. */
export interface Wave {
  id: number
  waveNo: string
  ouId: number
  isConfirmed: boolean
  boxes: WaveBox[]
}

/** Every transfer on its way to a shop is a wave. Its first two lines fill one box, the other lines a second one. */
export const waves = (world: World) =>
  world.keep('waves', () =>
    billsOf(world, transferOut)
      .filter((bill) => bill.inBillStatus === 0)
      .map((bill, index): Wave => {
        const waveNo = `BC${String(index + 1).padStart(4, '0')}`
        const parts = [bill.lines.slice(0, 2), bill.lines.slice(2)].filter((lines) => lines.length)
        return {
          id: next(world, 'bill', 5001),
          waveNo,
          ouId: world.group.ouId,
          isConfirmed: false,
          boxes: parts.map((lines, at) => ({
            id: next(world, 'line', 70_001),
            boxCode: `${waveNo}-X${at + 1}`,
            createdTime: bill.createdTime,
            status: 0,
            lines: lines.map((line) => ({ bill, line: structuredClone(line), receiptQty: 0, codes: [] })),
          })),
        }
      }),
  )

/** Finds a wave by its number, or by the code of one of its boxes. */
export function findWave(request: Pick<Request, 'user' | 'world'>, key: unknown) {
  const searchText = String(key ?? '')
    .trim()
    .toLowerCase()
  const ownWaves = waves(request.world).filter(({ boxes }) =>
    boxes.every(({ lines }) => lines.every(({ bill }) => isOwn(request, transferIn, bill))),
  )
  const found = ownWaves.find(
    (wave) =>
      wave.id === Number(key) ||
      [wave.waveNo, ...wave.boxes.map(({ boxCode }) => boxCode)].some((code) => code.toLowerCase() === searchText),
  )
  return found ?? refuse('波次号或箱号不存在')
}

export function findOpenBox(request: Request) {
  const { id, boxCode } = request.input
  const wave = findWave(request, id)
  if (wave.isConfirmed) refuse('波次已确认收货')
  const box = wave.boxes.find((other) => other.boxCode === boxCode) ?? refuse('箱号不存在')
  return box.status === 2 ? refuse('当前箱已收货完成') : box
}

const received = (box: WaveBox) => total(box.lines, 'receiptQty')
const planned = ({ lines }: WaveBox) => lines.reduce((sum, { line }) => sum + line.outQty, 0)

export const waveView = ({ id, waveNo, ouId, boxes }: Wave) => ({
  waveNo,
  ouId,
  boxes: boxes.map((box) => ({
    id: box.id,
    boxCode: box.boxCode,
    status: box.status,
    statusName: box.status ? '已收货' : '待收货',
    qty: planned(box),
    receiptQty: received(box),
    createdTime: box.createdTime,
    receiptInspectionId: id,
  })),
})

export const waveBills = (world: World, { boxes }: Wave) =>
  [...new Set(boxes.flatMap(({ lines }) => lines.map(({ bill }) => bill)))].map((bill) => ({
    billCode: bill.billCode,
    businessStatusName: ['', '未调出', '', '已调出', '已调入'][businessStatus(bill)],
    outQty: total(bill.lines, 'outQty'),
    inQty: total(bill.lines, 'inQty'),
    outStockNmae: stockName(world, bill.outStockId),
    createdTime: bill.createdTime,
  }))

export const boxLines = (world: World, { lines }: WaveBox) =>
  lines.map(({ line, receiptQty }) => {
    const { skuId, barCode, productId, productName, spec, unitName: unit } = goodsOf(world, line)
    return {
      skuId,
      barCode,
      productName,
      spec,
      unit,
      image: `goods/${productId}`,
      qty: line.outQty,
      receiptQty,
      diffQty: line.outQty - receiptQty,
    }
  })

/** Takes one piece out of a box, and returns whether it was the last. */
export function receivePiece(world: World, box: WaveBox, { skuId, productUniqueCode: code }: Fields) {
  const skuLines = box.lines.filter(({ line }) => line.skuId === Number(skuId))
  if (!skuLines.length) refuse(`${goodsOf(world, { skuId: Number(skuId) }).skuName} 不在当前箱中`)
  if (code && skuLines.some(({ codes }) => codes.includes(code))) refuse(`唯一码 ${code} 已经扫描过`)
  // A piece that is already in the shop would prevent the whole wave from being booked.
  const wasSent = skuLines.some(({ line }) => line.outCodes?.some((sent: Fields) => sent.productUniqueCode === code))
  if (code && !wasSent) refuse(`唯一码 ${code} 不在当前箱中`)
  const openLine =
    skuLines.find(({ line, receiptQty }) => receiptQty < line.outQty) ??
    refuse(`${goodsOf(world, skuLines[0].line).skuName} 已超出箱内数量`)
  openLine.receiptQty += 1
  if (code) openLine.codes.push(code)
  if (received(box) === planned(box)) box.status = 2
  return { islast: box.status === 2 }
}

export function receiveBox(box: WaveBox) {
  for (const entry of box.lines)
    Object.assign(entry, {
      receiptQty: entry.line.outQty,
      codes: (entry.line.outCodes ?? []).map((code: Fields) => code.productUniqueCode),
    })
  box.status = 2
}

/** Writes the received pieces into the transfers' receipts. Those without a difference take effect. */
export function confirmWave({ user, world }: Pick<Request, 'user' | 'world'>, wave: Wave) {
  if (wave.isConfirmed) refuse('波次已确认收货')
  const entries = wave.boxes.flatMap(({ lines }) => lines)
  if (!entries.some(({ receiptQty }) => receiptQty)) refuse('还没有收到商品，不能确认收货')
  const bills = [...new Set(entries.map(({ bill }) => bill))]
  for (const { billCode, outBillStatus, inBillStatus } of bills) {
    if (outBillStatus !== 4) refuse(`调拨单 ${billCode} 已被调出方撤回，不能收货`)
    if (inBillStatus !== 0) refuse(`调拨入库单 ${billCode} 正在由其他人处理`)
  }
  const ownLine = (lines: Line[], packed: Line) => lines.find(({ id }) => id === packed.id)
  for (const { bill, line } of entries)
    if (!ownLine(bill.lines, line)) refuse(`调拨单 ${bill.billCode} 的明细已变更，请按单收货`)
  for (const bill of bills) {
    changeOpen({ user, world }, transferIn, bill, (copy) => {
      const billEntries = entries.filter((entry) => entry.bill === bill)
      // Somebody may also have counted the receipt by hand, so the higher count of each SKU is kept.
      const isFuller = (skuId: number) =>
        total(
          billEntries.filter(({ line }) => line.skuId === skuId),
          'receiptQty',
        ) >=
        total(
          bill.lines.filter((line) => line.skuId === skuId),
          'inQty',
        )
      copy.lines = copy.lines.filter((line) => line.outQty !== undefined || !isFuller(line.skuId))
      for (const line of copy.lines)
        if (isFuller(line.skuId)) Object.assign(line, { inQty: 0, inBatchNo: '', inCodes: [] })
      for (const { line: packed, receiptQty, codes } of billEntries.filter(({ line }) => isFuller(line.skuId))) {
        Object.assign(ownLine(copy.lines, packed)!, {
          inQty: receiptQty,
          inBatchNo: packed.batchNo,
          inCodes: codes.map((productUniqueCode) => ({ id: next(world, 'line', 70_001), productUniqueCode })),
        })
      }
    })
  }
  for (const bill of bills.filter((other) => !differingLines(other).length)) {
    applyStep('send', bill, transferIn, { input: {}, user, world })
    applyStep('audit', bill, transferIn, { input: {}, user, world })
  }
  wave.isConfirmed = true
}
