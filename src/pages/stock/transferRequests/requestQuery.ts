import { GET_DAY } from '@/common'
import type { Text } from '@/api'
import type { Side, SideField } from '@/bills/header'
import { sidePicks, type Filter, type ListedBill } from '@/bills/list'
import type { Status } from '@/bills/review'
import type { ListContext } from '@/lists'
import { stockRequest, type SelectRequest } from '@/select'
import type { Scope } from '@/store'

/** A request as lists have it. */
export interface ListedRequest extends ListedBill {
  ouId: number
  billCode: string
  createdTime: string
  outStockName: string
  inStockName: string
  status: Status
  statusName: string
  qty: number
  manualCode?: string
}

/** The query of both lists of requests. */
export const requestQuery = ({ ouId, fields }: Scope) => ({
  RouteName: 'applicationForAllocation',
  BillCode: '',
  ModifiedBy: [] as number[],
  Status: [] as number[],
  OutStatus: [] as number[],
  BusinessStatus: [] as number[],
  OutOuId: [] as number[],
  OutOuName: '',
  OutStockId: [] as number[],
  OutStockName: '',
  InOuId: [] as number[],
  InOuName: '',
  InStockId: [] as number[],
  InStockName: '',
  BillTimeStart: GET_DAY(-6, 'begin') as Date | '',
  BillTimeEnd: GET_DAY(0, 'end') as Date | '',
  CheckTimeStart: '',
  CheckTimeEnd: '',
  PreOutTimeStart: '' as Date | '',
  PreOutTimeEnd: '' as Date | '',
  MoveModeId: [] as number[],
  BrandId: [] as number[],
  IsSource: false,
  ProductOrSku: '',
  ...fields,
  OuId: ouId,
  Sorting: 'createdTime desc',
})
export type RequestQuery = ReturnType<typeof requestQuery>

const sides = {
  out: {
    fields: { ou: 'OutOuId', ouName: 'OutOuName', stock: 'OutStockId', stockName: 'OutStockName' },
    ou: ['organizationOut', '调出组织'] as Text,
    stock: ['transferStockName', '调出仓库'] as Text,
  },
  in: {
    fields: { ou: 'InOuId', ouName: 'InOuName', stock: 'InStockId', stockName: 'InStockName' },
    ou: ['transferToOrganization', '调入组织'] as Text,
    stock: ['inStockName', '调入仓库'] as Text,
  },
} as const

interface SideRules {
  isLocked?: (field: SideField, context: ListContext) => boolean
  /** Further conditions for the warehouses that are offered, beside the organisations that were chosen first. */
  offer: (side: Side, context: ListContext) => { params: object } & Partial<SelectRequest>
}

/** The filters of both sides, which differ in what is offered and to whom. */
export const sideFilters = ({ isLocked, offer }: SideRules): Filter<RequestQuery>[] =>
  (['out', 'in'] as const).flatMap((side) =>
    sidePicks<RequestQuery>({
      fields: sides[side].fields,
      ouFollows: ({ parameters }) => parameters.KC0072 === '1',
      ou: { key: `${side}Ou`, label: sides[side].ou, isLocked: (context) => !!isLocked?.(`${side}Ou`, context) },
      stock: {
        key: `${side}Stock`,
        label: sides[side].stock,
        isLocked: (context) => !!isLocked?.(`${side}Stock`, context),
        request(listQuery, context) {
          const { params, ...more } = offer(side, context)
          const OuIdList = context.parameters.KC0072 === '0' ? listQuery[sides[side].fields.ou] : []
          return stockRequest(
            `${side}Stock`,
            { RouteName: 'applicationForAllocation', OuIdList, containOoss: 1, ...params },
            more,
          )
        },
      },
    }),
  )

export const search: { field: keyof RequestQuery; text: Text }[] = [
  { field: 'BillCode', text: ['BillCode', '单号'] },
  { field: 'ProductOrSku', text: ['goods', '商品'] },
]
