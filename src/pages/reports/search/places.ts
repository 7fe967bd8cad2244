import type { Text } from '@/api'
import { asker } from '@/reports/whose'
import { listPick, treePick, type Report, type Row } from './picks'

/* The filters for the places and people whose figures are shown. */

const theatre: Text = ['Theater', '战区']
export const manager: Row = {
  kind: 'text',
  label: ['theaterGeneralManager', '战区总经理'],
  field: 'theaterGeneralManager',
}
export const leader: Row = { kind: 'text', label: ['marketLeader', '市场负责人'], field: 'marketLeader' }

export const customer = ({ ouId }: Report) =>
  treePick(
    {
      key: 'customer',
      label: ['Client', '客户'],
      title: ['chooseClient', '选客户'],
      ids: 'customerIds',
      names: 'customerIdName',
      isLocked: () => asker().isCustomer,
      path: 'ContactCustomerManagement/GetCustomerPage',
      params: () => ({
        ouId,
        contactWorkPropertyId: -1,
        url: 'biReportDay',
        skipCount: 0,
        maxResultCount: 999_999,
        serachKey: '',
        status: 1,
        serachKeyConfig: '',
        opAreaId: '',
        customerGradeid: '',
        customerClassid: '',
        customerCodeStr: '',
        customerTypeid: '',
      }),
    },
    { type: 'post', queryKey: 'contactName', label: 'contactName', multiple: false },
  )

/** Other theatres have other areas. */
export const theatres = ({ type, ouId }: Report) =>
  treePick(
    {
      key: 'areaParentId',
      label: theatre,
      title: ['SelectBusinessRegion', '选业务地区'],
      ids: 'areaParentIds',
      names: 'areaParentIdName',
      clears: { opAreaIds: [], opAreaIdsName: '' },
      path: 'OpAreaManagement/GetTreeByOuId',
      params: () => ({ ouIds: ouId, RouteName: type }),
    },
    { type: 'post', queryKey: 'name', label: 'name', childrenKey: 'childItems', levelNo: 1, multiple: false },
  )

export const areas = ({ ouId }: Report) =>
  treePick(
    {
      key: 'opAreaIds',
      label: ['BusinessArea', '业务地区'],
      title: ['SelectBusinessRegion', '选业务地区'],
      ids: 'opAreaIds',
      names: 'opAreaIdsName',
      needs: ({ areaParentIds }) => (areaParentIds.length ? undefined : theatre),
      path: 'OpAreaManagement/GetAllAdareaByOuid',
      params: ({ areaParentIds }) => ({ ouIds: ouId[0], parentId: areaParentIds[0] }),
    },
    { type: 'get', queryKey: 'name', label: 'areaName', multiple: true },
  )

export const status: Row = {
  kind: 'choice',
  label: ['shopStatus', '店铺状态'],
  field: 'shopStatus',
  options: [
    { value: 1, text: ['Enable', '启用'] },
    { value: 0, text: ['Disable', '停用'] },
  ],
}

export const shops = ({ type, ouId }: Report) =>
  listPick(
    {
      key: 'shop',
      label: ['shop', '店铺'],
      title: ['REPORT002', '选店铺'],
      ids: 'shopIds',
      names: 'shopName',
      isLocked: ({ scope }) => scope.isStore,
      path: 'ShopManagement/GetAllForSelect',
      params: () => ({
        routeName: type,
        ouIdList: ouId,
        SearchKey: '',
        shopTypeid: 0,
        opAreaIds: [],
        customerSupplierId: asker().isCustomer ? asker().customerId : 0,
      }),
    },
    { type: 'post', queryKey: 'SearchKey', leftProp: 'shopCode', rightProp: 'shopName', multiple: true },
  )
