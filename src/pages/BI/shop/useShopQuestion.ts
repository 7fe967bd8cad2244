import { usePage } from '@/platform'
import { daysGiven, useQuestion, type ShopQuestion } from '@/reports'

/** What the dashboard hands on. Its day becomes the month around it where a page is about months. */
export function useShopQuestion({ byMonth = true } = {}) {
  const { query } = usePage()
  const given = daysGiven(query, 'parentTime')
  const days = byMonth && (given === 'today' || given === 'yesterday') ? 'thisMonth' : given
  return useQuestion<ShopQuestion>({ days, shop: { id: query.number('shopID') || 0, name: query.text('shopName') } })
}
