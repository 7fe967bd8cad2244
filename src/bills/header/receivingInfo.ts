/** An address of a warehouse, as the back end spells it. */
export interface StockAddress {
  isDefault?: boolean
  /** The names of province, city and district. */
  adAreaLevel1?: string
  adAreaLevel2?: string
  adAreaLevel3?: string
  contactPerson?: string
  moblie?: string
  phone?: string
  transportMethodId?: number
  transportMethodName?: string
  logisticsCompanyId?: number
  logisticsCompanyName?: string
  completeAddress?: string
}

/** The fields that a bill takes over from the warehouse that receives it: of its default address, else of the first one. */
export function receivingInfo(addresses?: StockAddress[] | null) {
  const from = addresses?.find((address) => address.isDefault) ?? addresses?.[0] ?? {}
  return {
    adAreaLevel1: from.adAreaLevel1 ?? '',
    adAreaLevel2: from.adAreaLevel2 ?? '',
    adAreaLevel3: from.adAreaLevel3 ?? '',
    receiverName: from.contactPerson ?? '',
    receiverPhone: from.moblie || from.phone || '',
    transportModeId: from.transportMethodId ?? '',
    transportModeName: from.transportMethodName ?? '',
    logisticsId: from.logisticsCompanyId ?? '',
    logisticsName: from.logisticsCompanyName ?? '',
    completeAddress: from.completeAddress ?? '',
  }
}
export type ReceivingFields = Partial<ReturnType<typeof receivingInfo>>
