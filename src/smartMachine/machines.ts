import { call, withLists } from '@/api'
import { stored } from '@/platform'
import type { SlotGoods } from './assumed'

export interface Slot extends SlotGoods {
  id: number
  locationCode?: string
  productName?: string
  productImgUrl?: string
  maxStock: number
  stock: number
  /** The quantity that is missing to fill the slot. */
  qty: number
  checked: boolean
}
export interface Machine {
  id: number
  vendorCode: string
  mapName: string
  /** 0 and 2 mean a problem. */
  connStatus: number
  stockId: number
  stockCode: string
  outOfStockGoodsCount: number
  outOfStockGoodsQty: number
  slots?: Slot[]
}

export const hasFault = ({ connStatus }: Machine) => connStatus === 0 || connStatus === 2

/** Machines to fill come with the missing quantity of each slot. */
export const withRefillQty = (machine: Machine): Machine => ({
  ...machine,
  slots: machine.slots?.map((slot) => ({ ...slot, checked: false, qty: Math.max(0, slot.maxStock - slot.stock) })),
})

export const findMachines = async (body: object, options?: { signal?: AbortSignal }) =>
  withLists(
    await call.post<{ items: Machine[]; totalCount: number }>('auv', 'AuvVendor/GetAll', body, options),
    'items',
  )

/** The machine that is being filled. */
export const stockReplDetailData = stored<Machine>('stockReplDetailData', { in: 'session', until: 'signOut' })
