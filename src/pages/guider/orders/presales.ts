import { ServerError } from '@/api'
import { FLOAT_CALC } from '@/common'
import { guide, mall } from '@/guider/guide'
import { stored } from '@/platform'

/** Goods that a member has paid for and will pick up later. */
export interface Presale {
  BillNo: string
  ShopName: string
  PayAmount: number | string
  BillDate: string
  SaleTypeName: string
  CNStateName: string
}
const handed = { in: 'session', until: 'signOut' } as const
/** The first and the last day of sale in the search; "" means no limit. */
export const seachShopStartDate = stored<string>('seachShopStartDate', handed)
export const seachShopEndDate = stored<string>('seachShopEndDate', handed)
/** The presale that is shown on its own page. */
export const order = stored<Presale>('order', handed)

/** Cuts 3.999 to 3.99, so that no more is shown than was paid. */
export const cutAmount = (amount: number | string) =>
  (Math.trunc(Number(FLOAT_CALC.multiply(amount, 100))) / 100).toFixed(2)

export async function presalesOf(cardCode: string) {
  const fields = {
    TiHuoStatus: -1,
    VipID: cardCode,
    BeginDate: seachShopStartDate.get(),
    EndDate: seachShopEndDate.get(),
  }
  const { errcode, errmsg, data } = await mall<{ errcode: number | string; errmsg?: string; data?: Presale[] | null }>(
    'get_crm_data',
    fields,
    { act: 'new_index', more: { service: 'VIPPresaleOrder', erp_flag: '1', store_id: guide.record.storeCode ?? '' } },
  )
  if (Number(errcode) !== 0) throw new ServerError(errmsg || '操作失败')
  return (data ?? []).map((sale) => ({ ...sale, PayAmount: cutAmount(sale.PayAmount) }))
}
