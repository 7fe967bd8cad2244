import type { Text } from '@/api'

/** A target that an organisation uses: one of the system's, with a number, or one that it has defined. */
export interface TargetDisplay {
  id: number
  /** Only targets that an organisation has defined have a type. */
  typeId?: number | '' | null
  targetId: number
  targetContentId?: number
  seq?: number
  targetDisplayName: string
}

/** The field of a target in a record. Its days use the same name as the month. */
export interface TargetEntry {
  typeId?: number | '' | null
  targetDisplayId: number
  /** The number of a system target, 0 for others. */
  keyId: number
  head: Text
  key: string
  factoKey: string
  decimalPlaces: number
  isRequired: boolean
  monthMaxlength: number
  dayMaxlength: number
}

type BuiltIn = [key: string, factoKey: string, head: Text, decimalPlaces: number]
/** Amounts and rates have two decimals, counts have none. */
const builtIn: Record<number, BuiltIn | undefined> = {
  1: ['saleTarget', 'saleWeightFactor', ['saleTarget', '销售目标'], 2],
  2: ['memberSaleTarget', 'memberSaleFactor', ['memberSaleTarget', '会员销售目标'], 2],
  3: ['newMemberSaleTarget', 'newMemberSaleFactor', ['newMemberSaleTarget', '新会员销售目标'], 2],
  4: ['memberRebuyTarget', 'memberRebuyFactor', ['memberRebuyTarget', '会员复购目标'], 2],
  5: ['memberTarget', 'memberWeightFactor', ['memberTarget', '会员目标'], 0],
  6: ['fanTarget', 'fanWeightFactor', ['fanTarget', '粉丝目标'], 0],
  7: ['inspectionTarget', 'inspectionWeightFactor', ['inspectionTarget', '巡店目标'], 0],
  8: ['rechargeTarget', 'rechargeWeightFactor', ['rechargeTarget', '充值目标'], 2],
  11: ['associateBillQtyTarget', 'associateBillQtyRatioFactor', ['associateBillQtyTarget', '连带单数目标'], 0],
  12: ['qtyTarget', 'qtyTargetFactor', ['qtyTarget', '销售件数目标'], 0],
  13: ['soldOutRateTarget', 'soldOutRateTargetFactor', ['soldOutRateTarget', '售罄率目标'], 2],
  14: ['associateBillRateTarget', 'associateBillRateTargetFactor', ['associateBillRateTarget', '连带率目标'], 2],
  15: ['returnExchangeRateTarget', 'returnExchangeRateFactor', ['returnExchangeRateTarget', '退换货率目标'], 2],
}

const customKey = (displayId: number) => `targetDisplayName${displayId}`
const customFactor = (displayId: number) => `targetDisplayNameFactor${displayId}`

/** In the organisation's order. Unknown target numbers are left out. */
export const entriesOf = (displays: TargetDisplay[]): TargetEntry[] =>
  [...displays]
    .sort((one, other) => (one.seq ?? 0) - (other.seq ?? 0))
    .flatMap(({ id, typeId, targetId, targetContentId = 0, targetDisplayName }): TargetEntry[] => {
      const common = { typeId, targetDisplayId: id, monthMaxlength: 9, dayMaxlength: 7 }
      if (typeId)
        return [
          {
            ...common,
            keyId: 0,
            head: ['', targetDisplayName],
            key: customKey(id),
            factoKey: customFactor(id),
            decimalPlaces: [2, 4].includes(targetContentId) ? 0 : 2,
            isRequired: false,
          },
        ]
      const builtInTarget = builtIn[targetId]
      return builtInTarget
        ? [
            {
              ...common,
              keyId: targetId,
              key: builtInTarget[0],
              factoKey: builtInTarget[1],
              head: builtInTarget[2],
              decimalPlaces: builtInTarget[3],
              isRequired: targetId === 1,
            },
          ]
        : []
    })
