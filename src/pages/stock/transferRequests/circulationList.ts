import { GET_DAY, patch } from '@/common'
import { sideQuery } from '@/bills/header'
import type { BillListKind } from '@/bills/list'
import { sidePresets } from './requestKind'
import { requestQuery, search, sideFilters, type ListedRequest, type RequestQuery } from './requestQuery'

/** Requests that a transfer can still be made from, up to this moment. A chain's transfers begin on one side (KC0025). */
export const circulationList: BillListKind<RequestQuery, ListedRequest> = {
  pageKey: 'applicationForAllocation',
  url: 'InvMovereqManagement/QueryData',
  query: (scope) => ({ ...requestQuery(scope), IsSource: true, BillTimeStart: GET_DAY(-6), BillTimeEnd: GET_DAY(0) }),
  parameters: { KC0022: '', KC0023: '0', KC0025: '0', KC0072: '', Sys0037: '' },

  presets(listQuery, { parameters, scope }) {
    const side = parameters.KC0025 === '1' ? 'in' : 'out'
    const presetSides = sidePresets(side, parameters, scope)
    if (parameters.KC0072 === '0') presetSides[side].ou = true
    patch(listQuery, sideQuery(presetSides, scope))
  },

  tabs: [{ text: ['all', '全部'], fields: {} }],
  search,
  filters: [
    { kind: 'dates', label: ['BillDate', '开单日期'], from: 'BillTimeStart', to: 'BillTimeEnd' },
    ...sideFilters({
      offer(side, { parameters: { KC0023, KC0025 } }) {
        const [ownRequestValue, ownTransferValue] = side === 'out' ? ['1', '0'] : ['0', '1']
        const externalFilter = side === 'out' ? false : ''
        return {
          params: { wmsEnabled: externalFilter, isThirdPartyLogistics: externalFilter },
          contactControl: KC0023 === ownRequestValue || 'out',
          shopControl: KC0025 === ownTransferValue || 'byShopWorkProperty',
        }
      },
    }),
  ],

  detail: (id) => `pages/inv/applicationForAllocation/applicationForAllocationDetail?id=${id}`,
  opensFirst: false,
}
