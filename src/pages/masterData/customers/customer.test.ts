import { afterEach, expect, test } from 'vitest'
import { openPage } from '#test/openPage'
import './CustomerPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test('each missing field of a new customer is named, and names of chosen records aren’t sent', async () => {
  const dictionaries = {
    // Dictionaries may write their numbers as texts.
    BAS_OperatingStatus: [{ itemValue: '2', itemName: '营业' }],
    CustomerWorkProperty: [
      { itemValue: 1, itemName: '直营' },
      { itemValue: 2, itemName: '加盟' },
    ],
  }
  page = await openPage('pages/BasicData/BasicMoudle/customData/customDataDetail', {
    replies: {
      'PropertyManagement/GetPropertyByType': [],
      'DataDictionary/GetDictItem': ({ fields }: { fields: { dictName: keyof typeof dictionaries } }) =>
        dictionaries[fields.dictName],
      'OpAreaManagement/GetTreeByOuId': [{ id: 11, areaName: '浙江省' }],
      'ContactCustomerManagement/GetAllCustomer': { items: [] },
      'ContactCustomerManagement/Create': { id: 7 },
    },
  })
  const faults = () => [...document.querySelectorAll('.row-fault')].map((fault) => fault.textContent)
  await page.type('编码', 'KH7')
  await page.tap('客户性质', '直营', '保存（1）', '客户性质', '直营', '加盟', '保存（1）', '业务地区', '浙江省', '保存')
  expect(faults()).toEqual(['名称必填！', '客户全称必填！', '取价方式必填！', '营业状态必填！'])

  for (const [field, value] of [
    ['客户名称', '晨光'],
    ['客户全称', '晨光商行'],
  ])
    await page.type(field, value)
  await page.tap('批发价', '营业', '保存')
  const [sent] = page.sent('ContactCustomerManagement/Create')
  expect(sent).toMatchObject({
    contactCode: 'KH7',
    contactWorkPropertyId: [2],
    opAreaId: 11,
    priceMode: 11,
    taxComputationMode: 0,
    operatingStatus: 2,
    status: 0,
  })
  expect(Object.keys(sent).filter((field) => /Name$|TValue$/.test(field))).toEqual(['contactName', 'contactFullName'])
})

test('a customer whose business area is 0 can be saved', async () => {
  page = await openPage('pages/BasicData/BasicMoudle/customData/customDataDetail?id=7', {
    replies: {
      'PropertyManagement/GetPropertyByType': [],
      'DataDictionary/GetDictItem': [{ itemValue: 2, itemName: '营业' }],
      'ContactCustomerManagement/Get': {
        id: 7,
        ouId: 3,
        contactCode: 'KH7',
        contactName: '晨光',
        contactFullName: '晨光商行',
        contactWorkPropertyId: [2],
        opAreaId: 0,
        priceMode: 11,
        taxComputationMode: 0,
        operatingStatus: 2,
        status: 1,
      },
      'ContactCustomerManagement/GetContactDetail': {},
      'ContactCustomerManagement/Update': null,
    },
  })
  await page.type('客户全称', '晨光服饰商行')
  await page.tap('保存')
  expect(page.sent('ContactCustomerManagement/Update')).toMatchObject([{ opAreaId: 0 }])
})
