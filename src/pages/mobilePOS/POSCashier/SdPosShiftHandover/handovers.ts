import { call } from '@/api'
import { GetUTCDateStr } from '@/common'
import { shiftDay, till } from '@/pos'
import { useScope } from '@/store'
import type { Handover } from './handover'

/** What the list of handovers is asked for: one organisation, one shop. */
export function couponParam() {
  const { ouId, ouName } = useScope()
  return {
    ouId: [ouId], ouName: String(ouName), shopId: [] as number[], shopName: '', RouteName: 'logqueryReport', MaxResultCount: 20, SkipCount: 0, sorting: '', customer: '',
    saleStartTIme: '', saleEndTIme: '', billCode: '', manualCode: '', classCode: [] as string[], classIds: [] as number[],
  }
}
export type Query = ReturnType<typeof couponParam>

export const findHandovers = (query: object, options?: { signal?: AbortSignal }) =>
  call.post<{ items: Handover[] | null; totalCount: number }>('retailPort', 'SdPosShiftHandover/GetAll', { ...couponParam(), ...query }, options)

/** The handovers of the till's own shift, or the one with a number. */
export async function handoversOfShift(billCode = '') {
  const { ouId, shopId, shopName, shiftId } = till()
  const { items } = await findHandovers({
    ouId: [ouId], shopId: [shopId], shopName, classIds: shiftId ? [shiftId] : [], billCode, saleStartTIme: GetUTCDateStr(shiftDay(), 'start'), saleEndTIme: GetUTCDateStr(new Date(), 'end'),
  })
  return items ?? []
}
