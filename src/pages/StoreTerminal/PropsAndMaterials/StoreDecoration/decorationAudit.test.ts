import { afterEach, expect, test } from 'vitest'
import { officeUser, openPage } from '#test/openPage'
import './DecorationPage.vue'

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
const header = {
  id: 7,
  billCode: 'XD7',
  ouId: 3,
  shopId: 11,
  shopName: '人民路店',
  customerId: 511,
  status: 0,
  checkStatus: 1,
  createrId: 102,
  receiptDate: '2027-01-05T00:00:00Z',
  openingDate: '2027-01-15T00:00:00Z',
  modifiedTime: '2026-12-24T01:00:00Z',
  modifiedBy: '李敏',
}

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

test('props that the store has changed meanwhile are read before they are passed', async () => {
  page = await openPage('pages/StoreTerminal/PropsAndMaterials/StoreDecoration/storedecorationDetail?id=7', {
    user: officeUser,
    replies: {
      'ModuleManagement/GetButtonPermission': { Create: true, Update: true, Audit: true },
      'AuditLog/GetAuditFlowLog': [],
      'Questionnaire/GetAll': { items: [] },
      'StoreDecorationReqOrder/Get': header,
      'StoreDecorationReqOrder/GetReqDtl': { items: [line], totalCount: 1 },
      'StoreDecorationReqOrder/GetReqSubmit': null,
      'StoreDecorationReqOrder/GetReqContent': [],
      'StoreDecorationReqOrder/GetReqDesign': [{ id: 1, version: 1, versionSeq: 1, status: 2 }],
      'StoreDecorationReqOrder/Audit': null,
    },
  })
  page.replies['StoreDecorationReqOrder/Get'] = { ...header, modifiedTime: '2026-12-24T02:00:00Z' }
  page.replies['StoreDecorationReqOrder/GetReqDtl'] = { items: [{ ...line, reqQty: 90 }], totalCount: 1 }
  await page.tap('审核', '通过')
  expect(page.text()).toContain('李敏 刚刚修改了这张单据')
  expect(page.sent('StoreDecorationReqOrder/Audit')).toEqual([])
  await page.tap('确定', '审核', '通过')
  expect(page.sent('StoreDecorationReqOrder/Audit')).toMatchObject([{ id: 7, checkResult: 1 }])
})
