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
const number = (value: unknown) => safeJsonParse<number>(value, 0) || 0

/** The orders that were downloaded with the master data, filtered like the list. Some filters only the back end can apply. */
export async function ordersOnDevice(asked: Asked): Promise<ListedCount[]> {
  const rows = await selectInformation('stocktaking').catch(() => [])
  return rows
    .filter(({ billCode, ouId, stockId, firstCheckStatus, createdTime, zoning }) => {
      const made = readDate(createdTime).getTime()
      return (
        (!asked.BillCode || billCode.includes(asked.BillCode)) &&
        isAmong(ouId, asked.OuId) &&
        isAmong(stockId, asked.StockId) &&
        isAmong(firstCheckStatus, asked.Status) &&
        (!asked.CreatedTimeStart || made >= Number(asked.CreatedTimeStart)) &&
        (!asked.CreatedTimeEnd || made <= Number(asked.CreatedTimeEnd)) &&
        (!asked.zoning || zoning === 'true')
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
        firstQty: number(firstQty),
        countStatusName,
        zoning: zoning === 'true',
      }),
    )
}
