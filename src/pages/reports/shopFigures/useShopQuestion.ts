import { usePage } from '@/platform'
import { daysInAddress, type ShopQuestion } from '@/reports/bi'
import { useQuestion } from '@/reports/question'

/** The query that the dashboard passes on. Pages about a month show the current month for today and yesterday. */
export function useShopQuestion({ byMonth = true } = {}) {
  const { query } = usePage()
  const given = daysInAddress(query, 'parentTime')
  const days = byMonth && (given === 'today' || given === 'yesterday') ? 'thisMonth' : given
  return useQuestion<ShopQuestion>({ days, shop: { id: query.number('shopID') || 0, name: query.text('shopName') } })
}
