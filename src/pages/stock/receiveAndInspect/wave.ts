import { call, withLists, type PageAnswer } from '@/api'
import { FLOAT_CALC } from '@/common'
import { pageFrom } from '@/components'

export interface WaveBox {
  id: number
  boxCode: string
  /** 0 is still to be received, 2 is received. Others may lie between them. */
  status: number
  statusName: string
  qty: number
  receiptQty: number
  createdTime: string
  receiptInspectionId: number
}

/** Boxes that arrive together. */
export interface Wave {
  waveNo: string
  /** The organisation in which goods are looked up. */
  ouId: number
  boxes: WaveBox[]
}

export interface WaveLine {
  skuId: number
  image?: string
  productName: string
  barCode: string
  spec?: string
  unit?: string
  qty: number
  receiptQty: number
  diffQty: number
}

/** A transfer whose goods are in the wave. */
export interface WaveBill {
  billCode: string
  businessStatusName: string
  outQty: number
  inQty: number
  outStockNmae: string
  createdTime: string
}

const post = <T>(method: string, body?: object, options?: object) =>
  call.post<T>('inventoryPort', `ReceiveAndInspectManagement/${method}`, body, options)
interface Paging {
  skipCount: number
  maxResultCount: number
}
async function loadPage<T>(
  method: string,
  { skipCount, maxResultCount, ...body }: Paging & Record<string, unknown>,
  options: object,
) {
  const answer = await post<{ list?: PageAnswer<T> } | null>(method, { ...body, skipCount, maxResultCount }, options)
  return pageFrom(answer?.list, { skip: skipCount, take: maxResultCount })
}

/** The fields by which requests name a box. */
const boxKey = ({ receiptInspectionId: id, boxCode }: WaveBox) => ({ id, boxCode })

/** A page size that is larger than any box. */
export const wholeBox = 9999

export const waveCalls = {
  wave: async (waveNo: string, options?: object): Promise<Wave> =>
    withLists(await post<Wave>(`BoxListByWaveNo?waveNo=${encodeURIComponent(waveNo)}`, undefined, options), 'boxes'),
  bills: (waveNo: string, paging: Paging, options: object) =>
    loadPage<WaveBill>('MoveOutListByWaveNo', { waveNo, ...paging }, options),
  lines: (box: WaveBox, paging: Paging, options: object) =>
    loadPage<WaveLine>('BoxDtlListByWaveNo', { ...boxKey(box), ...paging }, options),
  check: (box: WaveBox, piece: { skuId: number; barCode: string; productUniqueCode: string }, options: object) =>
    post<{ islast: boolean }>('CheckReceiptInspection', { ...boxKey(box), ...piece, qty: 1 }, options),
  receiveBox: (box: WaveBox) => post('QuickDelivery', boxKey(box)),
  confirm: ({ boxes: [{ receiptInspectionId: id }] }: Wave) => post('ConfirmDelivery', { id }),
}

export const isSameCode = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()
export const boxWith = (wave: Wave | undefined, code: string) =>
  wave?.boxes.find(({ boxCode }) => isSameCode(boxCode, code))
/** Whether a box has all its pieces: its state says that it is received, or it is no longer 0 and no piece is missing. */
export const isComplete = ({ status, receiptQty, qty }: WaveBox) =>
  status === 2 || (status !== 0 && Number(receiptQty) >= Number(qty))
export const incompleteBoxes = (wave?: Wave) => wave?.boxes.filter((box) => !isComplete(box)) ?? []

/** The lines with one piece more of these goods, on the first that still lacks one. */
export function withPiece(lines: WaveLine[], skuId: number): WaveLine[] {
  const line =
    lines.find((other) => other.skuId === skuId && other.diffQty > 0) ?? lines.find((other) => other.skuId === skuId)
  return lines.map((other) =>
    other === line
      ? { ...other, receiptQty: FLOAT_CALC.add(other.receiptQty, 1), diffQty: FLOAT_CALC.subtract(other.diffQty, 1) }
      : other,
  )
}
