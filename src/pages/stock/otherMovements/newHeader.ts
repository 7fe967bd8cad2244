import { getListByDicts } from '@/bills/header'
import { serverTime } from '@/common'
import type { OtherHeader } from './otherBill'
import type { OtherKind } from './kinds'

const texts = (...names: string[]) => Object.fromEntries(names.map((name) => [name, '']))
const zeros = (...names: string[]) => Object.fromEntries(names.map((name) => [name, 0]))

const common = () => ({
  ...texts('billCode', 'manualCode', 'status', 'deptName', 'sourceObjectTypeName', 'sourceObjectName'),
  id: 0,
  billDate: serverTime(),
  remark: 'APP生成',
})
const receiving = {
  ...texts(
    'receiverName',
    'receiverPhone',
    'completeAddress',
    'adAreaLevel1',
    'adAreaLevel2',
    'adAreaLevel3',
    'transportModeName',
    'logisticsName',
  ),
  ...zeros('transportModeId', 'logisticsId'),
}
const totals = zeros('qty', 'payamount', 'printCount')

const headers: Record<OtherKind['pageKey'], () => object> = {
  otherOuthousingReceipts: () => ({
    ...common(),
    ...receiving,
    ...totals,
    ...texts('sBillNo', 'otherOutBilltypeid', 'otherOutBilltypeName', 'otherOutTypeName', 'deptId'),
    ...zeros('sBillTypeid', 'otherOutTypeid', 'sourceObjectTypeid', 'sourceObjectId', 'fiscalClassId', 'retailAmount'),
    outStatus: 1,
    isImport: false,
  }),
  otherOutOfStockApply: () => ({
    ...common(),
    ...receiving,
    ...texts('otherOutTypeName', 'otherOutBilltypeName', 'fiscalClassName'),
    ...zeros('otherOutTypeid', 'sourceObjectTypeid', 'sourceObjectId', 'deptId', 'fiscalClassId'),
    otherOutBilltypeid: 1,
  }),
  otherWarehousingReceipts: () => ({
    ...common(),
    ...totals,
    ...texts(
      'sBillNo',
      'otherInBilltypeid',
      'otherInBilltypeName',
      'otherInTypeName',
      'sourceObjectTypeid',
      'sourceObjectId',
      'deptId',
    ),
    ...zeros('sBillTypeid', 'otherInTypeid', 'fiscalClassId', 'retailAmount'),
  }),
  otherApplication: () => ({
    ...common(),
    ...totals,
    ...texts('otherInTypeName', 'sourceObjectTypeid', 'sourceObjectId', 'deptId', 'checker'),
    ...zeros('otherInTypeid', 'groupId', 'ouId', 'inStatus'),
    isImport: false,
    checkTime: serverTime(),
  }),
}

/** The header of a new bill, before anybody has chosen anything. */
export function newHeader({ pageKey, place }: OtherKind) {
  return {
    ...headers[pageKey](),
    ...texts(place.ou, place.ouName, place.stock, place.stockName),
  } as unknown as OtherHeader
}

/** The names of the types with which new bills begin. */
export async function typeNames({ side, billTypes: billTypesOfKind, beginsWithType }: OtherKind) {
  const types = side === 'out' ? 'INV_OtherOutType' : 'INV_OtherInType'
  const billTypes = beginsWithType ? billTypesOfKind : undefined
  const dictionaries = await getListByDicts([types, ...(billTypes ? [billTypes] : [])])
  const nameOf = (dictionary: string, value: number) =>
    dictionaries[dictionary]?.find(({ itemValue }) => Number(itemValue) === value)?.itemName ?? ''
  return {
    [side === 'out' ? 'otherOutTypeName' : 'otherInTypeName']: nameOf(types, 0),
    ...(billTypes && { otherOutBilltypeName: nameOf(billTypes, 1) }),
  }
}
