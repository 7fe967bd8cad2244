import { call, rowsFrom, showError } from '@/api'
import { orNothing } from '@/changes'

interface Conversion {
  groupId: number
  unitId: number
  unitId_UnitName: string
  destUnitId: number
  destUnitId_UnitName: string
  factor: number
}

const rowOf = (
  { groupId, factor, ...unit }: Pick<Conversion, 'groupId' | 'factor' | 'unitId'> & { unitName: string },
  isBasicUnit: boolean,
) => ({
  basicUnitName: isBasicUnit ? '基本单位' : '多单位',
  ...unit,
  groupId,
  factor,
  purchasePrice: 0,
  wholePrice: 0,
  discount: 0,
  vipPrice: 0,
  retailPrice: 0,
  costPrice: 0,
  isDefaultPurchase: isBasicUnit,
  isDefaultWhole: isBasicUnit,
  isDefaultRetail: isBasicUnit,
  isBasicUnit,
})

/** The units in which goods can be counted: their own, and what it converts to. */
function unitRows(conversions: Conversion[]) {
  const [first] = conversions
  if (!first) return []
  return [
    rowOf({ groupId: first.groupId, factor: 1, unitId: first.unitId, unitName: first.unitId_UnitName }, true),
    ...conversions.map(({ groupId, factor, destUnitId, destUnitId_UnitName }) =>
      rowOf({ groupId, factor, unitId: destUnitId, unitName: destUnitId_UnitName }, false),
    ),
  ]
}

/** The units that the goods' own unit converts to, in words. */
export const conversionsOf = ({
  unitName,
  productUnit_ChildTable: rows,
}: {
  unitName: string
  productUnit_ChildTable: Partial<ReturnType<typeof rowOf>>[]
}) =>
  rows
    .filter((row) => row.unitName && !row.isBasicUnit)
    .map((row) => `1${row.unitName} = ${row.factor}${unitName}`)
    .join('，')

/** The conversions of a unit. Empty if it has none, or if the request is refused. */
export async function loadConversions(UnitId: number) {
  const conversions = await orNothing(
    call.get<Conversion[] | null>('basicPort', 'UnitConvertManagement/GetDetail', { UnitId }),
    showError,
  )
  return unitRows(rowsFrom(conversions))
}
