import type { Text } from '@/api'
import { refreshSet } from '@/changes'
import { dialogs, withLoading } from '@/platform'
import { isWhole, newHeader, type Order, type OrderHeader } from './order'
import { askHeader } from './service'

const watchedFields: [field: keyof OrderHeader, text: Text][] = [
  ['firstCheckStatus', ['StocktakingOrderRequestion', '当前单据审核状态已发生变化, 确认刷新数据?']],
  ['zoning', ['StocktakingOrderRequestion2', '当前单据分区状态已发生变化, 确认刷新数据?']],
]

/**
 * Asks the back end whether the order is still as the page shows it. If somebody has sent, audited or (`withZones`)
 * divided it meanwhile, the user is told, and sees its present state. An incomplete header is completed. Throws when
 * there is no answer.
 */
export async function isUnchanged(order: Order, { withZones = false } = {}): Promise<boolean> {
  const currentHeader = {
    ...newHeader(),
    ...(await withLoading(order.t('loading', '加载中'), () => askHeader(order.id))),
  }
  const changedField = watchedFields
    .slice(0, withZones ? 2 : 1)
    .find(([field]) => currentHeader[field] !== order.header[field])
  if (!changedField) {
    if (!isWhole(order.header)) order.header = { ...currentHeader, ...order.header }
    return true
  }
  await dialogs.alert(order.t(...changedField[1]))
  refreshSet()
  await order.loadData()
  return false
}
