import { serviceUrl } from '@/api'
import { storage } from '@/platform'
import { useTillTexts } from '@/pos'
import { usePicks, type SelectRequest } from '@/select'

interface Place {
  ouId: number
  shopId: number
}
type Asked = 'shopId' | 'counterID' | 'employeeID' | 'classID' | 'bankID'

/** What an order, and the list of orders, is chosen by. */
export function usePaymentPicks(place: () => Place, takers: Parameters<typeof usePicks>[0]) {
  const t = useTillTexts()
  const { pick } = usePicks(takers)
  const post = (method: string) => ({ type: 'post' as const, url: serviceUrl('basicPort', method) })
  const requests: Record<Asked, (place: Place) => Omit<SelectRequest, 'key'>> = {
    shopId: ({ ouId }) => ({
      title: t('REPORT002', '选店铺'), ...post('ShopManagement/GetAllForSelect'), queryKey: 'SearchKey', leftProp: 'shopCode', rightProp: 'shopName',
      params: { routeName: 'MPOS', ouId, SearchKey: '', shopTypeid: 0, opAreaIds: [] },
    }),
    counterID: ({ ouId, shopId }) => ({
      title: t('SelectCashier', '选收银台'), type: 'get', url: serviceUrl('basicPort', 'SdCounter/GetRetailCounters'), queryKey: 'searchKey', leftProp: 'counterCode', rightProp: 'counterName',
      params: { ouID: ouId, groupID: storage.get('USER_INFO')?.groupId, shopID: shopId, searchKey: '' },
    }),
    employeeID: ({ ouId, shopId }) => ({
      title: t('Cashier', '收银员'), ...post('EmployeeManagement/GetAllListForSelect'), queryKey: 'searchKey', leftProp: 'employeeCode', rightProp: 'employeeName',
      params: { employeeCode: '', employeeName: '', stockId: '', searchKey: '', sorting: '', deptId: [], ouId: [ouId], shopEmployeeType: { shopId: [shopId], typeId: 3 } },
    }),
    classID: ({ ouId, shopId }) => ({
      title: t('Frequencys', '班次'), ...post('SdClassProject/GetClassListByScope'), queryKey: 'keyWords', leftProp: 'classCode', rightProp: 'className',
      params: { ouIds: [ouId], shopIds: [shopId], keyWords: '', sorting: '' },
    }),
    bankID: ({ ouId, shopId }) => ({
      title: t('BookAccount', '账户'), ...post('ShopManagement/GetBasBanks'), leftProp: 'bankAccount', rightProp: 'bankName', params: { ouId: [ouId], shopId: [shopId] },
    }),
  }
  return (key: Asked, multiple = false) => pick({ key, multiple, ...requests[key](place()) })
}
