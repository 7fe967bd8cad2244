import { afterEach, expect, test, vi } from 'vitest'
import type { ScanRow } from '@/bills/questions'
import { events } from '@/platform'
import { setData, type PrintConfig } from '@/store'
import { noConnection, officeUser, openPage, refused, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'

const service = 'InvMovereqManagement'
const folder = 'pages/inv/applicationForAllocation'
const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
const centre = { stockId: 20, stockName: '中心仓' }

const request = {
  id: 57,
  billCode: 'DS57',
  status: 0,
  createrId: officeUser.userId,
  hasDtl: true,
  ouId: 3,
  outOuId: 3,
  outOuName: '示范零售',
  outStockId: 20,
  outStockName: '中心仓',
  inOuId: 3,
  inOuName: '示范零售',
  inStockId: 21,
  inStockName: '人民路店仓',
}
const shirt = {
  id: 1,
  skuId: 100,
  skuCode: 'T1-M',
  barcode: '6900001',
  productId: 9,
  productCode: 'T1',
  productName: '纯棉上衣',
  qty: 6,
  retailPrice: 100,
  discount: 0.9,
}

const usual: Replies = {
  'ModuleManagement/GetButtonPermission': {
    Create: true,
    Update: true,
    Send: true,
    Audit: true,
    Delete: true,
    Price: true,
    Print: true,
  },
  'BasParaConfig/GetParasByCodes': [],
  'SysSystemManagement/GetAllList': [],
  'StockManagement/GetStockDetailsById': { basStockAddressBasic: [{ contactPerson: '李敏', moblie: '13800138002' }] },
  'PublicManagement/GetSysSD0086': true,
  'PublicManagement/SafetyInvCheck': [],
  'PublicManagement/ProhibitProdictCheck': [],
  [`${service}/Get`]: request,
  [`${service}/Paging`]: { pagedResultDtoList: { items: [shirt], totalCount: 1 }, totalDto: { qty: 6 } },
  [`${service}/GetReatilStockInfos`]: [centre],
  [`${service}/CheckStock`]: [],
  [`${service}/Create`]: { id: 57 },
  [`${service}/Update`]: { id: 57 },
  [`${service}/Send`]: [{ status: 1 }],
  [`${service}/Delete`]: null,
}

let page: Awaited<ReturnType<typeof openPage>>
const open = async (address: string, replies: Replies = {}, user = officeUser, left = {}) =>
  (page = await openPage(`${folder}/applicationForAllocationDetail?${address}`, {
    user,
    storage: { CurrentShop, ...left },
    replies: { ...usual, ...replies },
  }))
const sent = (method: string) => page.sent(`${service}/${method}`)
afterEach(() => page.close())

const scanned = {
  skuId: 200,
  skuCode: 'J1-30',
  barcode: '6900002',
  productId: 8,
  productCode: 'J1',
  productName: '牛仔裤',
  qty: 8,
  retailPrice: 199,
} as ScanRow

test('a shop with one supplier can request goods by scanning, and both sides are filled in', async () => {
  await open('id=0&from=listOfRequirements', {}, storeUser)
  expect(page.text()).toContain('中心仓')
  await page.tap('扫描')
  expect(sent('Create')).toMatchObject([
    {
      outOuId: 3,
      outStockId: 20,
      inOuId: 3,
      inStockId: 21,
      receiverName: '李敏',
      receiverPhone: '13800138002',
      status: 0,
      reqDtlCreateDtoList: [],
    },
  ])
  expect(storage.get('fastConfig')).toMatchObject({
    pageKey: 'applicationForAllocationDetail',
    showDtlQtyIsShow: true,
    inventoryStatus: [1, 2, 3, 4],
  })

  const closed = vi.fn()
  const stop = events.on('fastSaveEnd', closed)
  page.replies[`${service}/Update`] = refused('单据已送审，不能修改')
  events.emit('fastSave', [scanned], 'applicationForAllocationDetail')
  await vi.waitFor(() => expect(page.text()).toContain('单据已送审，不能修改'))
  expect(closed).not.toHaveBeenCalled()
  page.replies[`${service}/Update`] = { id: 57 }
  events.emit('fastSave', [scanned], 'applicationForAllocationDetail')
  await vi.waitFor(() => expect(closed).toHaveBeenCalledOnce())
  expect(sent('Update').at(-1)).toMatchObject({
    id: 57,
    reqDtlCreateDtoList: [{ id: 0, skuId: 200, qty: 8, payPrice: 199, retailAmount: 1592, batchNo: '' }],
  })
  stop()
})

test('a shop with several suppliers chooses one, and creates no request if it may not take part', async () => {
  await open(
    'id=0&from=listOfRequirements',
    { [`${service}/GetReatilStockInfos`]: [centre, { stockId: 23, stockName: '华东仓' }] },
    storeUser,
  )
  await page.tap('保存')
  expect(page.text()).toContain('请选择调出组织')
  await page.tap('调出仓库', '华东仓')
  expect(page.text()).toContain('示范零售')
  page.replies['PublicManagement/GetSysSD0086'] = refused('店铺不能在该组织开单')
  await page.tap('扫描')
  expect(page.text()).toContain('店铺不能在该组织开单')
  await page.tap('确定')
  expect(sent('Create')).toEqual([])
})

test('nothing can be chosen before it is known who supplies the shop', async () => {
  let answer = (_partners: object[]) => {}
  const partners = new Promise<object[]>((resolve) => (answer = resolve))
  await open('id=0&from=listOfRequirements', { [`${service}/GetReatilStockInfos`]: () => partners }, storeUser)
  await vi.waitFor(() => expect(sent('GetReatilStockInfos')).toHaveLength(1))
  expect(document.querySelector('.loading-mask')).toBeTruthy()
  answer([centre])
  await vi.waitFor(() => expect(document.querySelector('.loading-mask')).toBeNull())
  expect(page.text()).toContain('中心仓')
})

test("a request can't be saved if the shop is its own supplier", async () => {
  await open(
    'id=0&from=listOfRequirements',
    { [`${service}/GetReatilStockInfos`]: [{ stockId: 21, stockName: '人民路店仓' }] },
    storeUser,
  )
  await page.tap('保存')
  expect(page.text()).toContain('调出仓库与调入仓库不能相同')
  expect(sent('Create')).toEqual([])
})

test('a changed quantity updates its amounts, and is cut to the stock only if the user agrees', async () => {
  await open('id=57&from=undefined', { [`${service}/CheckStock`]: [{ ...shirt, qty: 7, invQty: 4 }] })
  await page.tap('增加', '保存')
  expect(sent('Update')).toEqual([])
  await page.tap('自动调整差异')
  await vi.waitFor(() =>
    expect(sent('Update')).toMatchObject([
      { reqDtlUpdateDtoList: [{ id: 1, qty: 4, payPrice: 90, retailAmount: 360 }] },
    ]),
  )
  expect(sent('Send')).toEqual([])
})

test("a request can't be sent if it is empty or takes goods that must stay in stock", async () => {
  await open('id=57', { [`${service}/Get`]: { ...request, hasDtl: false } })
  await page.tap('送审')
  expect(page.text()).toContain('请先添加明细!')
  page.close()
  await open('id=57', { 'PublicManagement/SafetyInvCheck': [{ barcode: '6900001', productCode: 'T1' }] })
  await page.tap('送审')
  expect(page.text()).toContain('以下商品数量被管控，不允许送审')
  await page.stack.back()
  expect(sent('Send')).toEqual([])
  page.replies['PublicManagement/SafetyInvCheck'] = []
  await page.tap('送审')
  // Only shops check for prohibited goods.
  expect(page.sent('PublicManagement/ProhibitProdictCheck')).toEqual([])
  expect(sent('Send')).toMatchObject([{ ids: [57], moduleUrl: 'applicationForAllocation' }])
})

test.each([
  ['undefined', 0],
  ['listOfRequirements', 1],
])('a store user may delete requests of others, except in the list "undefined", here "%s"', async (from, times) => {
  await open(`id=57&from=${from}`, {}, storeUser)
  await page.tap('更多', '删除')
  if (!times) expect(page.text()).toContain('当前用户不是开单用户, 无法删除单据!')
  else await page.tap('删除')
  expect(sent('Delete')).toHaveLength(times)
})

test('changes on the page with the rest of the header are saved with the request', async () => {
  await open('id=57', {
    [`${service}/Get`]: { ...request, hasDtl: false },
    [`${service}/Paging`]: { pagedResultDtoList: { items: [], totalCount: 0 } },
    'AdAreaManagement/GetListByAdAreaId': [{ id: 330000, areaName: '浙江省' }],
  })
  await page.tap('更多', '更多信息')
  await page.type('收货人', '王强')
  await page.tap('所在地区')
  await vi.waitFor(() => page.find('浙江省'))
  await page.tap('浙江省', '关闭', '确定', '保存')
  expect(sent('Update')).toMatchObject([{ receiverName: '王强', adAreaLevel1: '浙江省', adAreaLevel2: '' }])
})

test('areas that an older release has kept by their ids are not sent', async () => {
  await open('id=0')
  await page.tap('更多', '更多信息')
  await page.type('收货人', '王强')
  await page.tap('确定')
  const left = storage.left()
  const kept = Object.keys(left).find((name) => name.startsWith('typed:bill '))!
  const { held } = left[kept] as { held: { header: object } }
  Object.assign(held.header, { ...request, id: 0, adAreaLevel1: 330000, adAreaLevel2: 330100 })
  page.close()
  await open('id=0', {}, officeUser, left)
  await page.tap('保存')
  expect(sent('Create')).toMatchObject([{ receiverName: '王强', adAreaLevel1: '', adAreaLevel2: '' }])
})

test('areas that failed to come are asked for again when their field is tapped', async () => {
  const areas = 'AdAreaManagement/GetListByAdAreaId'
  await open('id=57', {
    [`${service}/Get`]: { ...request, inOuId: 5 },
    [`${service}/Paging`]: { pagedResultDtoList: { items: [], totalCount: 0 } },
    [areas]: noConnection(),
  })
  await page.tap('更多', '更多信息')
  page.replies[areas] = [{ id: 330000, areaName: '浙江省' }]
  await page.tap('所在地区')
  await vi.waitFor(() => expect(page.text()).toContain('浙江省'))
})

test('a line shows the reason for its defect, and its pictures one after the other', async () => {
  const asked = `${service}/DtlJointDefectReq`
  await open('id=57', {
    [`${service}/Get`]: { ...request, sBillTypeid: 29 },
    [asked]: [
      { defectReqBillCode: 'CF9', barCode: '6900001', reason: '破损', picturePaths: ['a.jpg', 'b.jpg'] },
      { defectReqBillCode: 'CF8', barCode: '6900001', reason: '污渍' },
    ],
  })
  await page.tap('查看残次原因')
  await vi.waitFor(() => expect(page.text()).toContain('CF9'))
  expect(page.sent(asked)).toMatchObject([{ skuId: '100', dtlId: '1' }])
  await page.tap('图片 2')
  await vi.waitFor(() => expect(page.text()).toContain('2 / 2'))
  await page.tap('上一张')
  expect(document.querySelector<HTMLImageElement>('.dark img')!.src).toBe('https://pictures.test/a.jpg')
})

test('a request is printed by its own template, with all its lines', async () => {
  const printed: string[] = []
  class Socket extends EventTarget {
    readyState = 1
    bufferedAmount = 0
    constructor() {
      super()
      queueMicrotask(() => this.dispatchEvent(new Event('open')))
    }
    send = (text: string) => void printed.push(text)
    close() {}
  }
  window.nativeShell = { plugins: { WebSocket: Socket } }
  setData({ key: 'printConfig', value: { printerType: 4, posIp: '10.0.0.5' } as PrintConfig })
  await open('id=57', {
    // A request that nobody can change any more: its lines have no "更多" of their own.
    [`${service}/Get`]: { ...request, status: 1 },
    [`${service}/Print`]: [{ templateFileId: 7 }],
    'PrintTemplateManagement/GetTemplateFileById': { content: 'LODOP.ADD_PRINT_TEXTA("billCode",10,20,90,24,"");' },
  })
  await page.tap('更多', '打印')
  await vi.waitFor(() => expect(printed.join()).toContain('DS57'))
  expect(sent('Paging').at(-1)).toMatchObject({ id: 57, maxResultCount: 999_999 })
  delete window.nativeShell
})
