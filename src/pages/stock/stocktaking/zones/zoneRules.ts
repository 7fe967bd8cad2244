import type { Text } from '@/api'
import type { ScanPageQuestion } from '@/bills/questions'
import type { Order, ZoneRow } from '@/stocktaking'

/** Why a zone can't have this name. Names that only differ in case are the same. */
export function zoneNameFault(name: string, zones: readonly Pick<ZoneRow, 'locationCode'>[]): Text | undefined {
  const upper = name.toUpperCase()
  if (!name) return ['pleaseInputFirst', '请先输入分区']
  if (zones.some(({ locationCode }) => locationCode.toUpperCase() === upper))
    return ['LocationExsit1', '分区已存在', upper]
  return undefined
}

type State = Pick<Order, 'isModifiable'> & { header: Pick<Order['header'], 'zoning'> }

/** Why nothing can be counted in a zone now. */
export function closedBecause({ isModifiable, header }: State, zone: { frozen?: boolean }): Text | undefined {
  if (!isModifiable) return ['cannotModify', '单据无法修改']
  if (!header.zoning) return ['NotEnabledPartition', '单据未启用分区盘点']
  if (zone.frozen) return ['PartitionFrozen', '分区已冻结']
  return undefined
}

/** The question to the scan page for a zone. Unlike a count by lines it always minds the goods' status. */
export const zoneScan = ({ header }: Pick<Order, 'header'>, locationCode: string): ScanPageQuestion => ({
  outOuId: header.ouId,
  inOuId: '',
  billCode: header.billCode,
  brandId: header.brandId || undefined,
  categoryId: header.categoryId || undefined,
  locationCode,
  isZoning: true,
  uniqueByMode: true,
  hasUnique: true,
  isLocalDatabase: true,
  qtyKey: 'firstQty',
  inventoryStatus: [1, 2, 3, 4],
  isScanValite: true,
  showDtlQtyIsShow: true,
  isCombinedProduct: true,
  isServiceProduct: true,
})
