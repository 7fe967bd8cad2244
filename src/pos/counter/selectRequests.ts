import { serviceUrl, type Translate } from '@/api'
import type { SelectRequest } from '@/select'
import { kept, useScope } from '@/store'

interface Place {
  ouId: number
  shopId: number
}
const post = (method: string) => ({ type: 'post' as const, url: serviceUrl('basicPort', method) })

/** Customers' users choose among the shops of their customer, of whatever kind they are. */
export function ofCustomer() {
  const { isCustomer, fields } = useScope()
  return isCustomer && { customerSupplierId: fields.CustomersupplierId }
}

/** What belongs to a shop, as the till's lists and documents ask for it on the select page. */
export const selectRequests = {
  shop: ({ ouId }: Place, t: Translate): Omit<SelectRequest, 'key'> => ({
    title: t('REPORT002', '选店铺'),
    ...post('ShopManagement/GetAllForSelect'),
    queryKey: 'SearchKey',
    leftProp: 'shopCode',
    rightProp: 'shopName',
    params: { routeName: 'MPOS', ouId, SearchKey: '', shopTypeid: 0, opAreaIds: [], ...ofCustomer() },
  }),
  counter: ({ ouId, shopId }: Place, t: Translate): Omit<SelectRequest, 'key'> => ({
    title: t('SelectCashier', '选收银台'),
    type: 'get',
    url: serviceUrl('basicPort', 'SdCounter/GetRetailCounters'),
    queryKey: 'searchKey',
    leftProp: 'counterCode',
    rightProp: 'counterName',
    params: { ouID: ouId, groupID: kept.USER_INFO.get()?.groupId, shopID: shopId, searchKey: '' },
  }),
  /** The employees who take the money in the shop. */
  cashier: ({ ouId, shopId }: Place, t: Translate): Omit<SelectRequest, 'key'> => ({
    title: t('Cashier', '收银员'),
    ...post('EmployeeManagement/GetAllListForSelect'),
    queryKey: 'searchKey',
    leftProp: 'employeeCode',
    rightProp: 'employeeName',
    params: {
      employeeCode: '',
      employeeName: '',
      stockId: '',
      searchKey: '',
      sorting: '',
      deptId: [],
      ouId: [ouId],
      shopEmployeeType: { shopId: [shopId], typeId: 3 },
    },
  }),
  shift: ({ ouId, shopId }: Place, t: Translate): Omit<SelectRequest, 'key'> => ({
    title: t('Frequencys', '班次'),
    ...post('SdClassProject/GetClassListByScope'),
    queryKey: 'keyWords',
    leftProp: 'classCode',
    rightProp: 'className',
    params: { ouIds: [ouId], shopIds: [shopId], keyWords: '', sorting: '' },
  }),
}
