import { afterEach, expect, test, vi } from 'vitest'
import { openPage, type Replies } from '#test/openPage'
import { refused, type Sent } from '#test/backEnd'
import '@/components/vant/cascader'
import './WarehousePage.vue'

const address = {
  id: 5,
  isDefault: true,
  adAreaLevel1: '浙江省',
  adAreaLevel2: '杭州市',
  adAreaLevel3: '上城区',
  completeAddress: '人民路 21 号',
  contactPerson: '李敏',
}
const other = { id: 6, completeAddress: '后门' }
const stored = {
  id: 21,
  ouId: 3,
  ouId_OuName: '示范零售',
  stockCode: 'CK21',
  stockName: '人民路店仓',
  stockTypeId: 0,
  status: 1,
  adAreaId: 330102,
  costFieldId: 9,
  basStockAddressBasic: [address, other],
  stockProperty: [],
  basStockAttachmentDtos: [{ id: 2, fileName: '合同.pdf', fileUrl: 'k' }],
}
const areas: Record<string, object[]> = {
  0: [
    { id: 33, areaName: '浙江省' },
    { id: 32, areaName: '江苏省' },
  ],
  32: [
    { id: 3205, areaName: '苏州市' },
    { id: 3299, areaName: '无区市' },
  ],
  3205: [{ id: 320505, areaName: '虎丘区' }],
}
const usual: Replies = {
  'PropertyManagement/GetPropertyByType': [],
  'BasCodeRuleManagement/IsExistsBasCode': true,
  'StockManagement/GetStockDetailsById': stored,
  'StockManagement/GetRepositoryList': { items: [] },
  'AdAreaManagement/Get': { areaFullPathName: '浙江省>杭州市>上城区' },
  'AdAreaManagement/GetListByAdAreaId': ({ fields }: Sent) => areas[String(fields.nodeId)] ?? [],
  'StockManagement/Update': { id: 21 },
  'StockManagement/Create': { id: 21 },
}
let page: Awaited<ReturnType<typeof openPage>>
const open = async (query = '', replies: Replies = {}) =>
  (page = await openPage(`pages/BasicData/BasicMoudle/StoreData/storeDataDetail${query}`, {
    replies: { ...usual, ...replies },
  }))
const faults = () => [...document.querySelectorAll('.row-fault')].map((fault) => fault.textContent)
const sent = (method: string) => page.sent(`StockManagement/${method}`)
afterEach(() => page.close())

async function chooseArea(...names: string[]) {
  await page.tap('所在地区')
  for (const name of names) {
    await vi.waitFor(() => page.find(name))
    await page.tap(name)
  }
}

test('saving a warehouse changes only the address that its page shows, and keeps the others', async () => {
  await open('?id=21')
  expect(page.text()).toContain('浙江省 杭州市 上城区')
  await page.type('联系人', '许倩')
  await page.tap('保存')
  expect(sent('Update')).toMatchObject([
    {
      costFieldId: 9,
      adAreaId: 330102,
      stockAddress_ChildTable: [{ ...address, contactPerson: '许倩' }, other],
      stockAttachments: [{ id: 2 }],
    },
  ])
  expect(Object.keys(sent('Update')[0]).filter((field) => field.includes('.'))).toEqual([])
})

test.each([
  ['a new', []],
  ['one that has lost its area', [{ id: 5, adAreaLevel1: '', adAreaLevel2: null, adAreaLevel3: '' }]],
])('the first address of a warehouse gets the area that its page shows: %s', async (_case, addresses) => {
  await open('?id=21', { 'StockManagement/GetStockDetailsById': { ...stored, basStockAddressBasic: addresses } })
  await page.type('详细地址', '人民路 1 号')
  await page.tap('保存')
  expect(sent('Update')).toMatchObject([
    {
      stockAddress_ChildTable: [
        { adAreaLevel1: '浙江省', adAreaLevel2: '杭州市', adAreaLevel3: '上城区', completeAddress: '人民路 1 号' },
      ],
    },
  ])
})

test.each([
  ['in another town', { areaFullPathName: '上海市>上海市>黄浦区' }, '上海市 上海市 黄浦区', 1],
  ['in an area that was deleted', refused('地区不存在'), '请选择', 0],
])('a warehouse %s keeps its address as it is', async (_case, area, shown, saves) => {
  await open('?id=21', { 'AdAreaManagement/Get': area })
  expect(page.text()).toContain(shown)
  await page.type('备注', '后门卸货')
  await page.tap('保存')
  expect(faults()).toEqual(saves ? [] : ['省、市、区必填！'])
  expect(sent('Update').map((body) => body.stockAddress_ChildTable)).toEqual(saves ? [[address, other]] : [])
})

test('another province clears city and district, and a save asks for them', async () => {
  await open('?id=21')
  await chooseArea('江苏省')
  await page.tap('保存')
  expect(page.text()).toContain('省、市、区必填！')
  await chooseArea('江苏省', '苏州市', '虎丘区')
  await page.tap('保存')
  expect(sent('Update')).toMatchObject([
    {
      adAreaId: 320505,
      stockAddress_ChildTable: [
        {
          adAreaLevel1: '江苏省',
          proId2: 32,
          adAreaLevel2: '苏州市',
          cityId2: 3205,
          adAreaLevel3: '虎丘区',
          addressId: 320505,
        },
        other,
      ],
    },
  ])
})

test('a city without districts is a complete address, whether it was chosen now or long ago', async () => {
  await open('?id=21')
  await chooseArea('江苏省', '无区市')
  await page.settle()
  await page.tap('保存')
  expect(sent('Update')).toMatchObject([{ adAreaId: 3299, stockAddress_ChildTable: [{ adAreaLevel3: '' }, other] }])
  page.close()
  const ownArea = '浙江省>另一无区市'
  await open('?id=21', {
    'AdAreaManagement/Get': { areaFullPathName: ownArea },
    'AdAreaManagement/GetListByAdAreaId': [],
  })
  expect(page.sent('AdAreaManagement/GetListByAdAreaId')).toMatchObject([{ ParentName: '另一无区市' }])
  await page.type('联系人', '许倩')
  await page.tap('保存')
  expect(sent('Update')).toHaveLength(1)
})

test.each([
  [true, []],
  [false, ['编码必填！']],
])('with a rule for codes (%s), saving a new warehouse reports these missing fields: %j', async (hasRule, missing) => {
  await open('', { 'BasCodeRuleManagement/IsExistsBasCode': hasRule })
  await page.type('名称', '西溪店仓')
  await chooseArea('江苏省', '苏州市', '虎丘区')
  await page.tap('保存')
  expect(faults()).toEqual(missing)
  expect(sent('Create')).toMatchObject(
    hasRule
      ? [
          {
            stockCode: '',
            stockFullName: '西溪店仓',
            ouId: 3,
            stockAddress_ChildTable: [{ groupId: 1, adAreaLevel3: '虎丘区' }],
          },
        ]
      : [],
  )
})
