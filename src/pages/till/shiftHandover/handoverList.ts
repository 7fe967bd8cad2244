import { call, serviceUrl, showError } from '@/api'
import { GetUTCDateStr, patch } from '@/common'
import type { ListContext, ListKind, PickFilter } from '@/lists'
import { toast } from '@/platform'
import { employeesOf } from '@/pos/counter'
import type { SelectRow } from '@/select'
import { kept } from '@/store'
import type { Handover } from './handover'
import { couponParam, findHandovers } from './findHandovers'

const query = () => ({ ...couponParam(), className: '', employeeTypeName: '', cashierId: [] as number[] })
type Query = ReturnType<typeof query>

/** Clears shift and cashier, which belong to a shop. */
const withoutPeople = () => ({ classCode: [], classIds: [], className: '', cashierId: [], employeeTypeName: '' })
const place = ({ ouId, shopId }: Query) => ({ ouId: ouId[0], shopId: shopId[0] })

type Ask = (query: Query, context: ListContext) => ReturnType<PickFilter<Query>['request']>
const ofShop =
  (makeRequest: Ask): Ask =>
  async (filterValues, context) => {
    const { t } = context
    const { ouId, shopId } = place(filterValues)
    if (!ouId) return void toast(t('PleaseBusinessOu', '请选择业务组织'))
    if (!shopId) return void toast(t('PleaseShop', '请选择店铺'))
    return Promise.resolve(makeRequest(filterValues, context)).catch(showError) as ReturnType<Ask>
  }

/** The shifts that were handed over. Store users keep their shop, customer users their customer. */
export const handoverList: ListKind<Query, Handover> = {
  texts: ['POSCashRegister', 'MPOS'],
  pageSize: 20,
  query,
  beginsItself: false,
  opensFirst: false,
  empty: ['noHandovers', '这段时间没有交班'],
  ask: (body, { signal }) => findHandovers(body, { signal }),
  presets: (filterValues, { scope }) =>
    void patch(filterValues, {
      ...(scope.isStore && {
        shopId: [Number(kept.CurrentShopID.get())],
        shopName: String(kept.CurrentShopName.get() ?? ''),
      }),
      ...(scope.isCustomer && { customerId: kept.ContactDetail.get()?.id }),
    }),
  sentFields: ({ className: _shift, employeeTypeName: _cashier, cashierId, ...asked }) => ({
    ...asked,
    // `cashierId` is assumed: a service that doesn't know this field returns everybody's handovers.
    ...(cashierId?.length && { cashierId }),
  }),
  period: {
    offers: ['yesterday', 'today', 'last7days', 'last30days'],
    first: 'today',
    custom: true,
    fields: ([from, to]) => ({ saleStartTIme: GetUTCDateStr(from), saleEndTIme: GetUTCDateStr(to) }),
  },
  filters: [
    {
      kind: 'pick',
      key: 'outOu',
      label: ['organisation', '组织'],
      ids: 'ouId',
      names: 'ouName',
      required: true,
      isLocked: ({ scope }) => scope.isStore || scope.isCustomer,
      take: ([{ key, name }]) => ({
        ...withoutPeople(),
        ouId: [Number(key)],
        ouName: String(name),
        shopId: [],
        shopName: '',
      }),
      request: (_query, { t }) => ({
        title: t('SelectOu', '选组织'),
        buttonText: t('Save', '保存'),
        buttonTextAll: t('selectAll', '选择全部'),
        placeholderText: t('SelectOu', '搜索名称'),
        label: 'ouName',
        value: 'id',
        key: 'outOu',
        childrenKey: 'children',
        type: 'get',
        queryKey: 'ouName',
        multiple: false,
        params: { ouType: 2 },
        url: serviceUrl('basicPort', 'OuManagement/GetTreeWithOuType'),
      }),
    },
    {
      kind: 'pick',
      key: 'shopId',
      label: ['ShopName', '店铺名称'],
      ids: 'shopId',
      names: 'shopName',
      isLocked: ({ scope }) => scope.isStore,
      take: ([{ id, shopName }]) => ({ ...withoutPeople(), shopId: [Number(id)], shopName: String(shopName) }),
      request: (filterValues, { t, scope }) => ({
        title: t('REPORT002', '选店铺'),
        key: 'shopId',
        leftProp: 'shopCode',
        rightProp: 'shopName',
        type: 'post',
        queryKey: 'SearchKey',
        url: serviceUrl('basicPort', 'ShopManagement/GetAllForSelect'),
        params: {
          routeName: 'logqueryReport',
          ouId: place(filterValues).ouId || '',
          SearchKey: '',
          customerSupplierId: scope.isCustomer ? (kept.ContactDetail.get()?.id ?? 0) : 0,
        },
      }),
    },
    {
      kind: 'pick',
      key: 'classID',
      label: ['Frequencys', '班次'],
      ids: 'classIds',
      names: 'className',
      take: ([{ id, classCode, className }]) => ({
        classIds: [Number(id)],
        classCode: [String(classCode)],
        className: String(className),
      }),
      request: ofShop(async (filterValues, { t }) => {
        const body = {
          ouIds: filterValues.ouId,
          shopIds: filterValues.shopId,
          keyWords: '',
          sorting: '',
          skipCount: 0,
          maxResultCount: 9999,
        }
        const { items } = await call.post<{ items: SelectRow[] | null }>(
          'basicPort',
          'SdClassProject/GetClassListByScope',
          body,
        )
        if (!items?.length) return void toast(t('NoAvailableShifts', '没有可用班次'), { position: 'bottom' })
        return {
          key: 'classID',
          title: t('Frequencys', '班次'),
          leftProp: 'classCode',
          rightProp: 'className',
          options: items,
        }
      }),
    },
    {
      kind: 'pick',
      key: 'employeeID',
      label: ['Cashier', '收银员'],
      ids: 'cashierId',
      names: 'employeeTypeName',
      take: ([{ id, employeeName }]) => ({ cashierId: [Number(id)], employeeTypeName: String(employeeName) }),
      request: ofShop(async (filterValues, { t }) => ({
        key: 'employeeID',
        title: t('Cashier', '收银员'),
        leftProp: 'employeeCode',
        rightProp: 'employeeName',
        options: await employeesOf(3, place(filterValues)),
      })),
    },
  ],
  detail: (id) => `pages/mobilePOS/POSCashier/SdPosShiftHandover/SdPosShiftHandover?id=${id}`,
}
