import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Bluetooth } from '@/platform'
import { state } from '@/store'
import { customerUser, officeUser, openPage, plain, refused, storeUser, type Replies, type Sent } from '#test/openPage'
import { login } from '#test/till'
import { storage } from '#test/storage'
import { codesIn } from './rows'
// Loaded before the first test's time limit starts.
import './InquiryPage.vue'

const route = '/pages/mobilePOS/priceInventoryInquiry/priceInventoryInquiry'
const prices = 'Price/GetSkcPosInvSalePriceList'
const goods = (barcode: string, more = {}) => ({
  productCode: `P${barcode}`,
  barcode,
  productName: `上衣${barcode}`,
  retailPrice: 159,
  npPrice: -1,
  vipPrice: -1,
  minSize: 'S',
  maxSize: 'XL',
  printNum: 1,
  propertys: [{ propertyId_PropertyCode: 'Season', propertyValueName: '春季' }],
  specValues: [{ specId_SpecCode: 'Color', specValueName: '蓝' }],
  ...more,
})
const found = (...items: object[]) => ({ items, totalCount: items.length })
const design = JSON.stringify({
  panels: [
    {
      printElements: ['productName', 'Color', 'Season', 'retailPrice'].map((field) => ({
        printElementType: { type: 'text' },
        options: { left: 0, top: 0, title: field, field },
      })),
    },
  ],
})
const replies: Replies = {
  [prices]: ({ fields }: Sent) =>
    found(...(fields.barcodes as string[]).filter((code) => code !== '404').map((code) => goods(code))),
  'InvMoveInoutManagement/QuerySkuByProductCodeForRetail': {
    dtl: [
      { color: '红', sizeName: 'S', qty: 4 },
      { color: '蓝', sizeName: 'M', qty: 2, locationName: 'A-1,A-2' },
    ],
  },
  'BasParaConfig/GetParasByCodes': [{ paraCode: 'SYS095', paraValue: '1' }],
  'MemberInfoManagement/GetMemberCenterIdByOuIdAsync': 9,
  'MemberGradeManagement/GetMemberGradeList': [{ id: 1, gradeCode: 'GOLD', gradeName: '金卡' }],
  'PrintTemplateManagement/GetUserPrint': { printtamp: '价签', printtampId: 610 },
  'PrintTemplateManagement/GetTemplateFileById': { content: design },
  'PrintTemplateManagement/SaveBarcodePrintLog': true,
}

let page: Awaited<ReturnType<typeof openPage>>
const shop = { id: 12, name: '西湖店', code: 'S12', stockId: 22 }
const open = async (more: Parameters<typeof openPage>[1] & { query?: string } = {}) => {
  page = await openPage(route + (more.query ?? ''), {
    user: storeUser,
    storage: { CurrentShop: shop },
    ...more,
    replies: { ...replies, ...more.replies },
  })
}
const ask = async (text: string) => {
  await page.type('请输入条码/SKU查询', text)
  await page.tap('搜索')
}
beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}))
afterEach(() => page?.close())

test.each([
  ['6901,\n\n6902\n,6903\n', ['6901', '6902', '6903']],
  ['6901,6902', ['6901,6902']],
  [' \n', []],
])('the codes typed for an inquiry are read line by line: %j', (text, codes) => expect(codesIn(text)).toEqual(codes))

test('a user with the stock report can open it from goods to see which other shops have them', async () => {
  const report = { id: 1, systemId: 37, moduleCode: 'availableInventoryReport', moduleName: '可用库存查询' }
  await open({
    replies: {
      'BasParaConfig/GetParasByCodes': [{ paraCode: 'SD0008', paraValue: '1' }],
      'ModuleManagement/GetModulesTree': plain([report]),
    },
  })
  await ask('6901')
  await page.tap('其他店有货吗？')
  expect(page.stack.top?.address).toBe(
    'pages/Report/availableInventoryReport/availableInventoryReport?scope=1&code=6901',
  )
})

test("the inquiry of a till shows price, sizes and stock of its shop, the goods' own colour first", async () => {
  state.posLogin = { ...login, opAreaId: 5 }
  await open({ query: '?isPos=1' })
  state.posLogin = null
  await ask('6901')
  expect(page.sent(prices)).toEqual([
    {
      sorting: '',
      ouId: 3,
      opAreaId: 5,
      shopId: 11,
      shopName: '人民路店',
      productCode: '',
      barcodes: ['6901'],
      saleDate: expect.stringMatching(/Z$/),
      memberGradeCode: '',
      maxResultCount: 10,
      skipCount: 0,
    },
  ])
  expect(page.sent('InvMoveInoutManagement/QuerySkuByProductCodeForRetail')).toEqual([
    { ouId: 3, stockId: 21, productCode: 'P6901' },
  ])
  expect(page.text()).toMatch(/¥159\.00.*蓝.*A-1 A-2 红/)
  expect(page.text()).toContain('S~XL')
})

test('a new search replaces the running one, and choosing a member grade loads its prices', async () => {
  let answer = (_rows: object) => {}
  await open({
    replies: {
      [prices]: ({ fields }: Sent) =>
        (fields.barcodes as string[])[0] === '6901'
          ? new Promise((resolve) => (answer = resolve))
          : found(goods('6902', { retailPrice: 0, vipPrice: 88 })),
    },
  })
  await ask('6901')
  await ask('6902')
  answer(found(goods('6901')))
  await page.settle()
  expect(page.text()).toContain('P6902')
  expect(page.text()).not.toContain('P6901')
  expect(page.text()).toContain('¥0.00')
  await page.tap('会员等级', '金卡')
  expect(page.sent(prices).at(-1)).toMatchObject({ shopId: 12, memberGradeCode: 'GOLD', barcodes: ['6902'] })
  expect(document.querySelector('.price-member')?.textContent).toBe('金卡 ¥88.00')
})

test.each<[string, string, Replies, string]>([
  ['nothing typed', '', {}, '请输入商品编码或商品条码'],
  ['an unknown code', '404', {}, '没有找到 404'],
  ['goods without a price', '6901', { [prices]: found(goods('6901', { retailPrice: -1 })) }, '本店没有价格'],
  ['a refusal', '6901', { [prices]: refused('店铺已停用') }, '店铺已停用'],
])('the price inquiry has a message of its own for %s', async (_case, code, more, text) => {
  await open({ replies: more })
  await ask(code)
  expect(page.text()).toContain(text)
})

test('an office user must choose a shop first, and the search then runs by itself', async () => {
  await open({
    user: officeUser,
    storage: {},
    replies: {
      'ShopManagement/GetAllForSelect': {
        items: [{ id: 13, shopName: '滨江店', shopCode: 'S13', stockId: 23, opAreaId: 2, ouId: 31 }],
        totalCount: 1,
      },
    },
  })
  await ask('6901')
  expect(page.sent(prices)).toEqual([])
  await page.tap('店铺', '滨江店')
  // The shop belongs to another company, which has its own prices and grades.
  expect(page.sent(prices)).toMatchObject([{ ouId: 31, shopId: 13, opAreaId: 2, barcodes: ['6901'] }])
  expect(page.sent('MemberInfoManagement/GetMemberCenterIdByOuIdAsync').at(-1)).toEqual({ OuId: '31' })
})

test('a user of an agency can choose all of its shops, not only franchises', async () => {
  const shops = 'ShopManagement/GetAllForSelect'
  const ContactDetail = { id: 501, contactCode: 'KH501', contactName: '晨光' }
  await open({ user: customerUser, storage: { ContactDetail }, replies: { [shops]: found() } })
  await page.tap('店铺')
  expect(page.sent(shops)).toMatchObject([{ customerSupplierId: 501 }])
  expect(page.sent(shops)[0]).not.toHaveProperty('workPropertyId')
})

test('unticking one label leaves the others ticked, also those in rows loaded later', async () => {
  await open()
  const codes = Array.from({ length: 12 }, (_, index) => String(6901 + index))
  page.replies[prices] = ({ fields: { skipCount, maxResultCount } }: Sent) => {
    const skip = Number(skipCount)
    return { items: codes.slice(skip, skip + Number(maxResultCount)).map((code) => goods(code)), totalCount: 12 }
  }
  await page.tap('批量查询')
  await page.type('批量查询', codes.join('\n'))
  await page.tap('搜索')
  page.find('打印全部')
  const boxes = () => [...document.querySelectorAll<HTMLInputElement>('.app-list input[type=checkbox]')]
  boxes()[0].click()
  await vi.waitFor(() => page.find('打印其余'))
  await page.scroll()
  await vi.waitFor(() => page.find('打印 11 张'))
})

test('labels are printed as designed and logged, and unprinted ones are named and stay ticked', async () => {
  let written = ''
  const radio: Partial<Bluetooth> = {
    open: async () => {},
    close: async () => {},
    connected: async () => ['L1'],
    disconnect: async () => {},
    async write(_device, _service, _entrance, bytes) {
      if (written.includes('PRINT')) return Promise.reject({ errCode: 10_012 })
      written += new TextDecoder('gb18030').decode(bytes)
    },
  }
  window.nativeShell = { plugins: { Bluetooth: radio } }
  await open({
    storage: {
      CurrentShop: shop,
      printSETdeviceId: 'L1',
      printSETdeviceName: '标签机',
      printSETserviceId: 'S',
      printSETwriteId: 'W',
    },
  })
  // The second row hasn't scrolled into view yet.
  page.replies[prices] = { items: [goods('6901')], totalCount: 2 }
  await page.tap('批量查询')
  await page.type('批量查询', '6901\n6902')
  await page.tap('搜索')
  page.replies[prices] = ({ fields }: Sent) => {
    const all = (fields.barcodes as string[]).map((code) => goods(code, { retailPrice: 99 }))
    return { items: all.slice(Number(fields.skipCount)), totalCount: all.length }
  }
  await page.tap('打印全部')
  await vi.waitFor(() => expect(page.text()).toContain('没有打印：上衣6902'))
  expect(written).toMatch(/productName:上衣6901[^]*Color:蓝[^]*Season:春季[^]*retailPrice:99/)
  expect(page.requests.find(({ name }) => name.endsWith('SaveBarcodePrintLog'))?.body).toEqual(
    ['6901'].map((barcode) => ({
      barcode,
      productCode: `P${barcode}`,
      productName: `上衣${barcode}`,
      printQty: 1,
      type: 2,
    })),
  )
  await page.tap('确定')
  expect(page.text()).toContain('打印 1 张')
  storage.remove('printSETdeviceId')
  delete window.nativeShell
}, 15_000)
