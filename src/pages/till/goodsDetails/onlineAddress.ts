import { safeUrl } from '@/api'

export interface OnlineGoods {
  baseUrl: string
  mallShopId: number
  shopCode: string
  shopId: number
  barCode: string
  employeeCode: string
}

/** Where a customer buys these goods in the online mall; nothing while the mall has no safe address. */
export function onlineAddress({ baseUrl, ...goods }: OnlineGoods) {
  const safe = safeUrl(baseUrl)
  if (!safe) return ''
  const address = new URL(safe)
  for (const [name, value] of Object.entries(goods)) address.searchParams.set(name, String(value))
  return address.href
}
