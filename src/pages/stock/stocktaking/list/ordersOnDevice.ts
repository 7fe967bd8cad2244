import { readDate, safeJsonParse } from '@/common'
import { selectInformation } from '@/localdb'
import type { ListedCount } from './stocktakingList'

interface Asked {
  BillCode?: string
  OuId?: number[]
  StockId?: number[]
  Status?: number[]
  CreatedTimeStart?: Date | ''
  CreatedTimeEnd?: Date | ''
  zoning?: boolean
}

const isAmong = (value: unknown, allowed: number[] = []) => !allowed.length || allowed.includes(Number(value))
const toNumber = (value: unknown) => safeJsonParse<number>(value, 0) || 0

/** The orders that were downloaded with the master data, filtered like the list. Some filters only the back end can apply. */
export async function ordersOnDevice(filters: Asked): Promise<ListedCount[]> {
  const rows = await selectInformation('stocktaking').catch(() => [])
  return rows
    .filter(({ billCode, ouId, stockId, firstCheckStatus, createdTime, zoning }) => {
      const createdAt = readDate(createdTime).getTime()
      return (
        (!filters.BillCode || billCode.includes(filters.BillCode)) &&
        isAmong(ouId, filters.OuId) &&
        isAmong(stockId, filters.StockId) &&
        isAmong(firstCheckStatus, filters.Status) &&
        (!filters.CreatedTimeStart || createdAt >= Number(filters.CreatedTimeStart)) &&
        (!filters.CreatedTimeEnd || createdAt <= Number(filters.CreatedTimeEnd)) &&
        (!filters.zoning || zoning === 'true')
      )
    })
    .map(
      ({
        id,
        billCode,
        createdTime,
        firstCheckStatus,
        stockName,
        firstCounter,
        firstQty,
        countStatusName,
        zoning,
      }) => ({
        id,
        billCode,
        createdTime,
        firstCheckStatus: firstCheckStatus as ListedCount['firstCheckStatus'],
        stockName,
        firstCounter,
        firstQty: toNumber(firstQty),
        countStatusName,
        zoning: zoning === 'true',
      }),
    )
}
