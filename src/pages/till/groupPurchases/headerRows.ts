import type { Parameters, Translate } from '@/api'
import { toast } from '@/platform'
import type { RecordRow } from '@/records'
import { ouRequest } from '@/select'
import { useScope } from '@/store'
import type { Application } from './application'

type Row = RecordRow<Application>
const required = { isRequired: () => true }
const noShop = { shopId: '', shopName: '', sdGrouponReqBrand: [] } as const

/** The rows for the shop where a group buys: one that the till, or the office, has a right to. Another shop has other brands. */
export function placeRows(t: Translate, isAtTill: boolean): Row[] {
  const { isStore } = useScope()
  return [
    {
      kind: 'pick',
      field: 'ouId',
      label: ['Ou', '组织'],
      name: 'ouName',
      ...required,
      isLocked: () => isStore,
      request: () => ouRequest('ouId'),
      take: ({ id, ouName }) => ({ ouId: Number(id), ouName: String(ouName), ...noShop, sdGrouponReqBrand: [] }),
    },
    {
      kind: 'pick',
      field: 'shopId',
      label: ['Shop', '店铺'],
      name: 'shopName',
      ...required,
      isLocked: () => isStore,
      async request({ ouId }) {
        if (!ouId) return void toast(t('PleaseBusinessOu', '请填写业务组织！'))
        return {
          key: 'shopId',
          control: 'shop',
          params: {
            routeName: isAtTill ? 'MPOS' : 'allChannelsInvoice',
            ouId,
            SearchKey: '',
            shopTypeid: 0,
            opAreaIds: [],
            status: 1,
            filterCloesShop: true,
          },
        }
      },
      take: ({ id, shopName }) => ({ shopId: Number(id), shopName: String(shopName), sdGrouponReqBrand: [] }),
    },
    { kind: 'text', field: 'customer', label: ['Client', '客户'], ...required },
  ]
}

/** The rows for an agreement on a total amount at one discount. */
export const termRows = ({ Sys0002, Sys0006 }: Parameters): Row[] => [
  {
    kind: 'text',
    field: 'grouponAmount',
    label: ['grouponAmount', '团队金额'],
    ...required,
    number: { min: 0, max: 9_999_999, decimalLen: Number(Sys0006) },
  },
  {
    kind: 'text',
    field: 'grouponDiscount',
    label: ['grouponDiscount', '团队折扣，如 0.85'],
    ...required,
    number: { min: 0, max: 1, decimalLen: Number(Sys0002) },
  },
]

export const endRows: Row[] = [
  { kind: 'text', field: 'manualCode', label: ['ManualCode', '手工单号'] },
  { kind: 'text', field: 'remark', label: ['remark', '备注'] },
]
