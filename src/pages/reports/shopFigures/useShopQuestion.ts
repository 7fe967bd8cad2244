import { usePage } from '@/platform'
import { daysGiven, type ShopQuestion } from '@/reports/bi'
import { useQuestion } from '@/reports/question'

/** The question that the dashboard passes on. For pages about a month, its day becomes the month around it. */
export function useShopQuestion({ byMonth = true } = {}) {
  const { query } = usePage()
  const given = daysGiven(query, 'parentTime')
  const days = byMonth && (given === 'today' || given === 'yesterday') ? 'thisMonth' : given
  return useQuestion<ShopQuestion>({ days, shop: { id: query.number('shopID') || 0, name: query.text('shopName') } })
}
