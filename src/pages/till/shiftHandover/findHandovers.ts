import { call } from '@/api'
import { useScope } from '@/store'
import type { Handover } from './handover'

/** The request for the list of handovers of one organisation and one shop. */
export function couponParam() {
  const { ouId, ouName } = useScope()
  return {
    ouId: [ouId],
    ouName: String(ouName),
    shopId: [] as number[],
    shopName: '',
    RouteName: 'logqueryReport',
    MaxResultCount: 20,
    SkipCount: 0,
    sorting: '',
    customer: '',
    saleStartTIme: '',
    saleEndTIme: '',
    billCode: '',
    manualCode: '',
    classCode: [] as string[],
    classIds: [] as number[],
  }
}
export type Query = ReturnType<typeof couponParam>

export const findHandovers = (query: object, options?: { signal?: AbortSignal }) =>
  call.post<{ items: Handover[] | null; totalCount: number }>(
    'retailPort',
    'SdPosShiftHandover/GetAll',
    { ...couponParam(), ...query },
    options,
  )
