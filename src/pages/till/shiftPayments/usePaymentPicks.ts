import { serviceUrl } from '@/api'
import { selectRequests, useTillTexts } from '@/pos/counter'
import { usePicks } from '@/select'

interface Place {
  ouId: number
  shopId: number
}
const kinds = {
  shopId: selectRequests.shop,
  counterID: selectRequests.counter,
  employeeID: selectRequests.cashier,
  classID: selectRequests.shift,
}

/** The lists from which the fields of an order are chosen. */
export function usePaymentPicks(place: () => Place, takers: Parameters<typeof usePicks>[0]) {
  const t = useTillTexts()
  const { pick } = usePicks(takers)
  const bank = ({ ouId, shopId }: Place) => ({
    title: t('BookAccount', '账户'),
    type: 'post' as const,
    url: serviceUrl('basicPort', 'ShopManagement/GetBasBanks'),
    selectKey: 'bankAccountId',
    leftProp: 'bankAccount',
    rightProp: 'bankName',
    noteProp: 'bankAccount',
    params: { ouId: [ouId], shopId: [shopId] },
  })
  return (key: keyof typeof kinds | 'bankID') =>
    pick({ key, ...(key === 'bankID' ? bank(place()) : kinds[key](place(), t)) })
}
