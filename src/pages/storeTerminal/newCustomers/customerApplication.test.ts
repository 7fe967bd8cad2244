import { afterEach, expect, test } from 'vitest'
import { openPage, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import './CustomerApplicationPage.vue'

const stored = {
  id: 9,
  ouId: 3,
  status: 0,
  customerCode: 'JX01',
  customerName: '锦绣服饰',
  customerClassid: 2,
  opAreaId: 11,
  adAreaId: 330106,
  contactWorkPropertyid: 1,
  currencyId: 1,
  amountComputationMode: 1,
  custReqAtts: [{ id: 1, fileName: 'a.pdf', fileUrl: 'a.pdf' }],
  custReqPropertys: null,
}
const usual: Replies = {
  'BasCodeRuleManagement/IsExistsBasCode': false,
  'PropertyManagement/GetPropertyByType': null,
  'DataDictionary/GetDictItem': null,
  'CurrencyManagement/GetCurrencyByOu': { id: 1, currencyName: '人民币' },
  'AdAreaManagement/Get': { areaFullPathName: '浙江省>杭州市>西湖区' },
  'CustReqMagager/Get': stored,
  'CustReqMagager/Update': { id: 9 },
}
let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())
const open = async (query: string, replies: Replies = {}) =>
  void (page = await openPage(
    `pages/StoreTerminal/PropsAndMaterials/custApplicationOpen/custApplicationOpenDetail${query}`,
    { replies: { ...usual, ...replies } },
  ))
const updated = () => page.sent('CustReqMagager/Update')

test('a new customer needs its properties page confirmed, even if the chain has no properties', async () => {
  await open('')
  await page.tap('保存')
  expect(page.text()).toContain('请前往完善资料页面保存其属性')
  await page.tap('完善资料*', '确定')
  await page.tap('保存')
  expect([...document.querySelectorAll('.row-fault')][0].textContent).toBe('客户编码不能为空')
})

/** Returns from the page on which a record was chosen. */
async function choose(key: string, data: object) {
  storage.set('selectResult', { key, data })
  await page.stack.open('pages/scanTest/scanTest')
  await page.stack.back()
  await page.settle()
}

test('another organisation brings its currency, and a shop is bound only once', async () => {
  await open('', {
    'CurrencyManagement/GetCurrencyByOu': ({ fields }: Sent) =>
      Number(fields.OuId) === 33 ? { id: 3, currencyName: '港币' } : { id: 1, currencyName: '人民币' },
  })
  page.find('人民币')
  await choose('ouId', { key: 33, name: '香港公司', source: {} })
  page.find('香港公司')
  page.find('港币')
  for (const name of ['二店', '二店', '三店'])
    await choose('bindingShop', { key: name === '二店' ? 12 : 13, name, source: {} })
  expect(page.text().match(/[二三]店/g)).toEqual(['二店', '三店'])
})

test.each([
  ['none', null, 1, ''],
  ['one', [{ id: 91, propertyName: '门头', controlType: 3, required: false }], 0, '完善资料必填属性不能为空'],
])(
  'an application without property values is saved only if the chain asks for none, here %s',
  async (_count, definitions, saves, fault) => {
    await open('?id=9', { 'PropertyManagement/GetPropertyByType': definitions })
    await page.type('联系人', '赵倩')
    await page.tap('保存')
    expect([page.text().includes('完善资料必填属性不能为空'), updated().length]).toEqual([!!fault, saves])
  },
)

test.each(['浙江省杭州市西湖区文三路 1 号', '文三路 1 号'])(
  'the address of a bound shop has its area once, however often it is saved: %s',
  async (shopAddress) => {
    const shop = { id: 4, shopId: 12, shopName: '二店', shopAddress, areaFullPathName: '浙江省>杭州市>西湖区' }
    await open('?id=9', { 'CustReqMagager/Get': { ...stored, custReqShops: [shop] } })
    await page.type('联系人', '赵倩')
    await page.tap('保存')
    expect(updated()).toMatchObject([{ custReqShops: [{ shopAddress: '浙江省杭州市西湖区文三路 1 号' }] }])
  },
)
