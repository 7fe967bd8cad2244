import { afterEach, expect, test } from 'vitest'
import { openPage, storeUser } from '#test/openPage'
import './HeaderPage.vue'

const consignee = {
  propMatReqId: 7,
  consignee: '李敏',
  consigneePhone: '0571',
  adAreaLevel1: '浙江省',
  adAreaLevel2: '杭州市',
  adAreaLevel3: '上城区',
  completeAddress: '人民路 1 号',
}
const header = {
  id: 7,
  billCode: 'DJ7',
  ouId: 3,
  shopId: 11,
  shopName: '人民路店',
  customerId: 511,
  customerName: '业主',
  status: 0,
  createrId: storeUser.userId,
  reqConsignee: consignee,
  modifiedTime: '2026-12-24T01:00:00Z',
  modifiedBy: storeUser.userName,
}
const line = {
  id: 1,
  skuId: 101,
  shopId: 11,
  productName: '射灯',
  productCode: 'DJ1',
  retailPrice: 10,
  payPrice: 10,
  payamount: 20,
  reqQty: 2,
  propertyLst: [],
}

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

test('props cost what the shop pays that they are for now', async () => {
  const other = { id: 12, shopCode: 'S12', shopName: '解放路店' }
  page = await openPage(
    `pages/StoreTerminal/PropsAndMaterials/Base/newStoreMs?data=${encodeURIComponent(JSON.stringify({ id: 7, MenuUrl: 'stPropApplicationForm', totalCount: 1 }))}`,
    {
      replies: {
        'ModuleManagement/GetButtonPermission': { Update: true },
        'AdAreaManagement/GetListByAdAreaId': [],
        'StPropApplicationForm/Get': header,
        'stPropApplicationForm/GetReqDtl': { items: [line], totalCount: 1 },
        'BasParaConfig/GetParasByCodes': [],
        'DataDictionary/GetDictItem': [],
        'ShopManagement/GetAllForSelect': { items: [other], totalCount: 1 },
        'ShopManagement/GetAllShops': {
          items: [
            {
              ...other,
              customerSupplierId: 512,
              manager: '王强',
              phone: '0571',
              shopAddress: '解放路 2 号',
              adAreaIdFullName: '浙江省>杭州市>上城区',
            },
          ],
        },
        'ContactCustomerManagement/GetContactDetail': { contact_MainTable: { contactName: '解放路店业主' } },
        'CategoryManagement/SearchTree': [],
        'PropertyManagement/SearchTree': [],
        'CurrencyManagement/GetCurrencyByOu': { id: 1 },
        'Price/GetPropWholePrice': [{ skuId: 101, wholePrice: 6 }],
        'stPropApplicationForm/Update': null,
        'StPropApplicationForm/AddOrUpdateReqDtl': null,
      },
    },
  )
  await page.tap('人民路店', '解放路店')
  await page.settle()
  await page.tap('保存')
  await page.settle()
  expect(page.sent('Price/GetPropWholePrice')).toMatchObject([{ contactId: 512 }])
  expect(page.sent('StPropApplicationForm/AddOrUpdateReqDtl')).toMatchObject([
    { id: 7, reqObjLst: [{ id: 1, payPrice: 6, payamount: 12 }] },
  ])
})
