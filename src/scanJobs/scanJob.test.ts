import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearScanWork, closeSQL, mainFile } from '@/localdb'
import { startScanInputs } from '@/scan'
import { openWindow, useLocalDatabase } from '#test/localDatabase'
import { noConnection, openPage, refused, storeUser, type Replies } from '#test/openPage'
import './ScanJobList.vue'
import './ScanJobPage.vue'
import './ScanWorkPage.vue'

startScanInputs()
const { disk } = useLocalDatabase()

const transfer = 'InvMoveInoutManagement'
const line = (skuId: number, qty: number, more = {}) => ({
  skuId,
  productId: 5,
  unitId: 1,
  barCode: `69${skuId}`,
  productCode: 'P5',
  productName: '上衣',
  specValueName: `白,${skuId}码`,
  specName: `白,${skuId}码`,
  outQty: qty,
  ...more,
})
let lines = [line(1, 2), line(2, 1)]

let page: Awaited<ReturnType<typeof openPage>>
let now = 0
beforeEach(async () => {
  lines = [line(1, 2), line(2, 1)]
  vi.spyOn(performance, 'now').mockImplementation(() => now)
  vi.spyOn(console, 'error').mockReturnValue()
  for (const work of ['transferStockIn', 'purchaseStockIn', 'saleOutbound', 'saleOutboundReview'] as const)
    await clearScanWork(work)
})
afterEach(() => {
  disk.limit = Infinity
  page?.close()
})

const replies: Replies = {
  'BasParaConfig/GetParasByCodes': Object.entries({
    Sys0025: '1',
    Sys0027: '7',
    Sys0028: '3',
    Sys_batchmanagement: '1',
    Sys0036: '5',
    Sys0035: '2',
  }).map(([paraCode, paraValue]) => ({ paraCode, paraValue })),
  'EmployeeManagement/GetLoginUserEmployeeDto': { employeeStocks: [{ stockId: 20, stockId_StockName: '总仓' }] },
  [`${transfer}/QueryMoveInoutData`]: () => ({
    items: [{ id: 7, billCode: 'DB&7', outQty: 3, outStockName: '总仓', inStockName: '一店', businessStatus: 3 }],
    totalCount: 1,
  }),
  [`${transfer}/QueryScanDtl`]: () => ({ pagedResultDtoList: { items: lines, totalCount: lines.length } }),
}

async function open(
  more: Replies = {},
  address = 'pages/inv/inboundScanning/transferStockInScan/transferStockInScanList',
) {
  page = await openPage(address, {
    user: storeUser,
    storage: { CurrentShop: { stockId: 21, stockName: '一店' } as never },
    replies: { ...replies, ...more },
  })
}
/** From the list to the page where the job is scanned. */
async function openWork(more: Replies = {}, button = '开始扫描') {
  await open(more)
  await vi.waitFor(() => page.find('DB&7'))
  await page.tap('DB&7')
  await vi.waitFor(() => page.find(button))
  await page.tap(button)
  await vi.waitFor(() => expect(document.querySelector('.scan-work-head')).toBeTruthy())
}
async function scan(...codes: string[]) {
  const answers: string[] = []
  for (const code of codes) {
    now += 400
    const before = document.querySelector('.scan-answer')?.outerHTML
    window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } }))
    await vi.waitFor(() => expect(document.querySelector('.scan-answer')!.outerHTML).not.toBe(before))
    answers.push(
      [...document.querySelectorAll('.scan-answer p, .scan-answer b')].map((part) => part.textContent).join(' '),
    )
  }
  return answers
}
const submission = `${transfer}/CreateByScan`
const submit = () => page.tap('完成', '扫描完成', '提交')
async function made(billCode: string) {
  await vi.waitFor(() => page.find(`已生成单据 ${billCode}`))
  await page.tap('确定')
}

test('a transfer is scanned piece by piece, and becomes a receipt', async () => {
  await openWork({ [submission]: { isSuccess: true, billCode: 'RK1' } })
  expect(await scan('691', ' 691 ', '691', '999')).toEqual([
    '上衣 白/1码 1',
    '上衣 白/1码 2',
    '不能超过调拨出库数量',
    '扫描失败，当前明细不存在！',
  ])
  await page.tap('反扫（减去）')
  expect(await scan('692', '691')).toEqual(['反扫描失败，当前明细不存在！', '上衣 白/1码 1'])
  await page.tap('完成', '扫描完成')
  expect(page.text()).toContain('上衣 白/2码 ×1')
  await page.tap('提交')
  await made('RK1')
  expect(page.sent(submission)).toEqual([
    {
      sourceId: 7,
      isEffective: true,
      skuQtyList: [{ skuId: 1, productId: 5, unitId: 1, batchNo: '', qty: 1, productUniqueCodes: [] }],
    },
  ])
})

test('a transfer whose receipt is under review is not offered', async () => {
  const bill = (id: number, inBillStatus: number) => ({
    id,
    billCode: `DB${id}`,
    outQty: 1,
    businessStatus: 3,
    inBillStatus,
  })
  await open({ [`${transfer}/QueryMoveInoutData`]: { items: [bill(1, 1), bill(2, 0)], totalCount: 2 } })
  await vi.waitFor(() => page.find('DB2'))
  expect(page.text()).not.toContain('DB1')
})

test('batches are lines of their own, and a piece counts once by its code, which goes with it', async () => {
  lines = [
    line(1, 1, { batchNo: 'B1' }),
    line(1, 2, { batchNo: 'B2' }),
    line(2, 2, { barCode: '6922', uniqueMgt: true }),
  ]
  await openWork({ [submission]: { billCode: 'RK1' } })
  expect(await scan('691', '691B1', '691', '6922001', '6922001', '6922')).toEqual([
    '上衣 白/1码 1',
    '不能超过调拨出库数量',
    '上衣 白/1码 1',
    '上衣 白/2码 1',
    '这一件已经扫过，没有再次计入',
    '上衣 白/2码 2',
  ])
  await page.tap('反扫（减去）')
  expect(await scan('6922', '6922')).toEqual(['上衣 白/2码 1', '请扫描要减去的那一件的唯一码'])
  await submit()
  await made('RK1')
  expect(page.sent(submission)[0].skuQtyList).toMatchObject([
    { batchNo: 'B1', qty: 1 },
    { batchNo: 'B2', qty: 1 },
    { skuId: 2, qty: 1, productUniqueCodes: ['6922001'] },
  ])
})

test('a count outlives the app, and one that can’t be stored doesn’t count', async () => {
  await openWork()
  await scan('691')
  page.close()
  await openWork({}, '继续扫描')
  expect(await scan('691')).toEqual(['上衣 白/1码 2'])
  disk.limit = 0
  expect(await scan('692')).toEqual(['设备存储空间不足，数据未保存，请清理空间后重试'])
  expect(document.querySelector('.scan-work-head .count-of')!.textContent).toBe('2 / 3')
})

test('who had to let go of the database goes on from what another window has counted since', async () => {
  const countElsewhere = async (work: string) => {
    await closeSQL()
    const other = openWindow(disk)
    await other.run(mainFile, [{ sql: `UPDATE ${work}ScanCache SET pickQty = 2` }])
    await other.close(mainFile)
  }
  await openWork()
  await scan('691')
  await countElsewhere('transferStockIn')
  expect(await scan('691', '692')).toEqual(['不能超过调拨出库数量', '上衣 白/2码 1'])
  expect(document.querySelector('.scan-work-head .count-of')!.textContent).toBe('3 / 3')
  page.close()

  // Of a long arrival some counts are not written yet.
  lines = [line(1, 9)]
  await openArrival('开始扫描')
  await page.tap('开始扫描')
  await scan('691')
  await new Promise((resolve) => setTimeout(resolve, 400))
  await scan('691')
  await countElsewhere('purchaseStockIn')
  expect(await scan('691')).toEqual(['上衣 白/1码 4'])
})

test('goods with batches are booked in that of their label, or in the one that the clerk names', async () => {
  lines = [line(1, 3, { lotMgt: true }), line(2, 1)]
  await openWork({
    [submission]: { billCode: 'RK1' },
    'InvBatchExpirationManagement/IsSkuParticipateBatch': { isParticipateBatch: true, isBatchHave: false },
  })
  expect(await scan('691B1', '691', '691', '692')).toHaveLength(4)
  await page.tap('完成', '扫描完成')
  page.find('请在扫描页选择批次：上衣 白/1码')
  await page.tap('继续扫描')
  await vi.waitFor(() => page.find('批次 691'))
  await page.type('批次 691', 'B2')
  await vi.waitFor(() => expect(page.text()).toContain('B1 ×1、B2 ×2'))
  page.close()

  await openWork({ [submission]: { billCode: 'RK1' } }, '继续扫描')
  await submit()
  await made('RK1')
  expect(page.sent(submission)[0].skuQtyList).toMatchObject([
    { skuId: 1, batchNo: 'B1', qty: 1 },
    { skuId: 1, batchNo: 'B2', qty: 2 },
    { skuId: 2, batchNo: '', qty: 1 },
  ])
})

test('without a network nothing is sent, the count stays open, and the lines of before are renewed once it is back', async () => {
  await openWork({ [submission]: { billCode: 'RK1' } })
  await scan('691')
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await page.tap('完成', '扫描完成')
  page.find('没有网络，还没有提交。可以继续扫描。')
  page.close()

  await openWork({ [`${transfer}/QueryScanDtl`]: noConnection(), [submission]: { billCode: 'RK1' } }, '继续扫描')
  expect(await scan('691')).toEqual(['上衣 白/1码 2'])
  await page.tap('完成')
  page.find('没有连上服务器，显示的是上次的明细。')
  online.mockReturnValue(true)
  page.replies[`${transfer}/QueryScanDtl`] = replies[`${transfer}/QueryScanDtl`]
  window.dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(page.text()).not.toContain('显示的是上次的明细'))
  await page.tap('扫描完成', '提交')
  await made('RK1')
})

test('a bill of which a part has gone doesn’t claim to be untouched', async () => {
  const bill = { billCode: 'QT1', qty: 20, outStockId: 21 }
  await open(
    {
      'InvOtherOutReqManagement/QueryDataPage': {
        items: [
          { ...bill, id: 1, outStatus: 2 },
          { ...bill, id: 2, billCode: 'QT2', outStatus: 1 },
        ],
        totalCount: 2,
      },
    },
    'pages/inv/outboundScanning/otherOutboundScan/otherOutboundScanList',
  )
  await vi.waitFor(() => page.find('QT1'))
  const cards = [...document.querySelectorAll('.bill-card')].map((card) => card.textContent)
  expect(cards).toEqual([expect.stringMatching(/扫描中.*部分已提交/), expect.stringMatching(/未扫描.*0 \/ 20/)])
})

test('without an answer nobody knows: the job asks before it sends again, and what was booked is not sent once more', async () => {
  await openWork({ [submission]: noConnection() })
  await scan('691')
  await submit()
  await vi.waitFor(() => page.find('上次提交没有收到结果，可能已经入账：提交前来源数量 3，现在 3。'))
  expect(page.sent(`${transfer}/QueryScanDtl`)).toHaveLength(2)
  page.close()

  await open({ [submission]: refused('已入库') })
  await vi.waitFor(() => page.find('DB&7'))
  await page.tap('DB&7', '扫描完成')
  expect(page.find('提交').closest('.dialog')!.textContent).toContain('可能已经入账')
  page.replies[submission] = { isSuccess: true, billCode: 'RK2' }
  await page.tap('提交')
  await made('RK2')
  page.close()

  await openWork({}, '继续扫描')
  expect(await scan('691')).toEqual(['上衣 白/1码 1'])
})

test('after a lost answer the bill lacks as many pieces less: the clerk says whether they were his', async () => {
  await openWork({
    [submission]: () => {
      lines = [line(1, 1), line(2, 1)]
      return noConnection()
    },
  })
  await scan('691')
  await submit()
  await vi.waitFor(() => page.find('上衣 白/1码：提交 1，来源数量 2 → 1'))
  // Going back decides nothing.
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await vi.waitFor(async () => {
    await page.tap('DB&7')
    page.find('上衣 白/1码：提交 1，来源数量 2 → 1')
  })
  await page.tap('已经入账')
  await vi.waitFor(() => page.find('已提交。继续扫描从 0 开始。'))
  await page.tap('继续扫描')
  expect(await scan('691', '691')).toEqual(['上衣 白/1码 1', '不能超过调拨出库数量'])
})

test('a bill that colleagues have booked whole leads back to the list, and names the pieces that were not submitted', async () => {
  await openWork()
  await scan('691')
  lines = [line(1, 0), line(2, 0)]
  page.replies[submission] = refused('已入库')
  await submit()
  await vi.waitFor(() => page.find('单据已没有待扫描的商品，本机扫描的 1 件没有提交。核对后请在“更多”中清空。'))
  expect(page.text()).not.toContain('继续扫描')
  await page.tap('返回列表')
  await vi.waitFor(() => page.find('DB&7'))
})

test('nobody scans against half a bill', async () => {
  await open({
    [`${transfer}/QueryScanDtl`]: ({ fields }: { fields: Record<string, unknown> }) =>
      Number(fields.skipCount) ? refused('稍后再试') : { items: lines, totalCount: 900 },
  })
  await vi.waitFor(() => page.find('DB&7'))
  await page.tap('DB&7')
  await vi.waitFor(() => page.find('稍后再试'))
  expect(page.text()).not.toContain('开始扫描')
})

/** The end of long work is told over a socket. */
class Hub {
  static last: Hub
  onopen?: () => void
  onclose?: () => void
  onmessage?: (event: { data: string }) => void
  sent: string[] = []
  constructor(readonly address: string) {
    Hub.last = this
    setTimeout(() => this.onopen?.())
  }
  send(text: string) {
    this.sent.push(text)
  }
  close() {}
  tell(...messages: unknown[]) {
    const text = messages.map((message) => `${JSON.stringify(message)}\u001e`).join('')
    // It may come in pieces.
    for (const data of [text.slice(0, 9), text.slice(9)]) this.onmessage?.({ data })
  }
}

const arrivals = 'ScmArrivalOrderManager'
const arrival = {
  id: 9,
  billCode: 'DH9',
  qty: 3,
  supplierName: '华美制衣',
  checkTime: '2026-03-15T08:00:00',
  businessStatus: 0,
}
const purchase: Replies = {
  [`${arrivals}/QueryDataFirstTimeCreateInByApp`]: () => ({ items: [arrival], totalCount: 1 }),
  [`${arrivals}/QueryScanDtl`]: () => ({
    items: lines.map((each) => ({ ...each, qty: each.outQty })),
    totalCount: lines.length,
  }),
  [`${arrivals}/CreateByScan`]: { isSuccess: true },
}
async function openArrival(button: string) {
  await open(purchase, 'pages/inv/inboundScanning/purchaseStockInScan/purchaseStockInScanList')
  vi.stubGlobal('WebSocket', Hub)
  await vi.waitFor(() => page.find('DH9'))
  await page.tap('DH9')
  await vi.waitFor(() => page.find(button))
}

test('an arrival comes once, its counts are written soon, and a socket tells what became of them', async () => {
  await openArrival('开始扫描')
  await page.tap('开始扫描')
  disk.limit = 0
  expect(await scan('691', '691')).toEqual(['上衣 白/1码 1', '上衣 白/1码 2'])
  await vi.waitFor(() => page.find('设备存储空间不足，数据未保存，请清理空间后重试'))
  disk.limit = Infinity
  await page.tap('完成')
  page.close()

  await openArrival('继续扫描')
  expect([page.sent(`${arrivals}/QueryScanDtl`), document.body.textContent]).toEqual([
    [],
    expect.stringContaining('1码 2/2'),
  ])
  await page.tap('扫描完成', '提交')
  await vi.waitFor(() =>
    expect(page.sent(`${arrivals}/CreateByScan`)).toMatchObject([
      { arrivalOrderId: 9, isScanCode: true, billStatus: 4, remark: ' 由APP采购入库扫描产生' },
    ]),
  )
  expect([Hub.last.address, Hub.last.sent]).toEqual([
    'wss://erp.test/invenhub/hubs/bills?access_token=T',
    ['{"protocol":"json","version":1}\u001e'],
  ])
  Hub.last.tell(
    {},
    { type: 6 },
    { type: 1, target: 'Other', arguments: [{}] },
    { type: 1, target: 'CreateComplete', arguments: [{ model: { isSuccess: true, billCode: 'CR1' } }] },
  )
  await made('CR1')
  page.close()

  // A colleague may have booked since.
  await openArrival('继续扫描')
  expect(page.sent(`${arrivals}/QueryScanDtl`)).toHaveLength(1)
})

test.each([
  ['a socket that closes leaves it open', () => Hub.last.onclose!(), '上次提交没有收到结果'],
  [
    'a refusal is told in its own words',
    () => Hub.last.tell({}, { type: 1, target: 'CreateComplete', error: '已入库' }),
    '已入库',
  ],
])('%s', async (_case, end, words) => {
  await openArrival('开始扫描')
  await page.tap('开始扫描')
  await scan('691')
  await submit()
  await vi.waitFor(() => expect(page.sent(`${arrivals}/CreateByScan`)).toHaveLength(1))
  end()
  await vi.waitFor(() => expect(page.text()).toContain(words))
  await vi.waitFor(() => expect(page.sent(`${arrivals}/QueryScanDtl`)).toHaveLength(2))
  expect(page.text().includes('可能已经入账')).toBe(words !== '已入库')
})

test('without its socket nothing is sent, and the back end is asked, which knows whether the sign-in has run out', async () => {
  await openArrival('开始扫描')
  await page.tap('开始扫描')
  await scan('691')
  vi.stubGlobal(
    'WebSocket',
    class {
      onclose?: () => void
      constructor() {
        setTimeout(() => this.onclose!())
      }
    },
  )
  await submit()
  await vi.waitFor(() => page.find('没有连上服务器，还没有提交，请稍后再试'))
  await vi.waitFor(() => expect(page.sent(`${arrivals}/QueryScanDtl`)).toHaveLength(2))
  expect([page.sent(`${arrivals}/CreateByScan`), page.text()]).toEqual([[], expect.stringContaining('继续扫描')])
})

const shipment = { dnId: 5, billNo: 'CH5', saleOuId: 3, qty: 3, customerName: '华东' }
async function openShipment(
  name: string,
  setting: string,
  replies: Replies = {},
  button = '开始扫描',
  count = /Review/.test(name) ? '0 / 2' : '0 / 3',
) {
  await open(
    {
      'SaleDn2/GetDnAppList': { items: [shipment], totalCount: 1 },
      'SaleDn2/GetOccupancy': { pickId: 0, reviewId: 102 },
      'SaleDn2/Occupy': null,
      'SaleDn2/QueryScanDtl': () => ({
        items: lines.map((each) => ({ ...each, qty: each.outQty, pickQty: 1 })),
        totalCount: lines.length,
      }),
      'BasParaConfig/GetParasByCodes': [
        { paraCode: 'Sale0025', paraValue: setting },
        { paraCode: 'Sale0026', paraValue: setting },
      ],
      ...replies,
    },
    `pages/inv/outboundScanning/${name}/${name}List`,
  )
  await vi.waitFor(() => page.find('CH5'))
  await page.tap('CH5')
  await vi.waitFor(() => page.find(count))
  await page.tap(button)
}

test('a shipment belongs to who picks it, and waits for its review where the chain wants one', async () => {
  await openShipment('salesOutboundScan', '1', { 'SaleDn2/CreateAppPick': null })
  await page.tap('开始扫描')
  expect(page.sent('SaleDn2/Occupy')).toEqual([{ dnId: 5, pickId: 102, picker: '李敏' }])
  await scan('691')
  await submit()
  await vi.waitFor(() =>
    expect(page.sent('SaleDn2/CreateAppPick')).toMatchObject([
      {
        islReview: false,
        dnId: 5,
        groupId: 1,
        sbillNo: 'CH5',
        saleOuId: 3,
        stockId: 21,
        invDoDtlReview: [{ skuId: 1, qty: 1, invDoReviewUniqueDto: [] }],
      },
    ]),
  )
  page.close()

  await openShipment('salesOutboundScan', '1', { 'SaleDn2/GetOccupancy': { pickId: 9 } }, '继续扫描')
  page.find('当前单据已被占用，请重新选择出货单')
  await page.tap('确定')
  expect(page.sent('SaleDn2/Occupy')).toEqual([])
})

test('what the office has taken off a bill is named, and taken out before the parcel leaves', async () => {
  lines = Array.from({ length: 120 }, (_, index) => line(index + 1, 2))
  await openShipment('salesOutboundScan', '0', { 'SaleDn2/CreateAppInvDo': { billCode: 'XC1' } }, '开始扫描', '0 / 240')
  await page.tap('开始扫描')
  await scan('69119', '69120', '69120', '691')
  lines = [...lines.slice(0, 118), line(119, 2)]
  await page.tap('完成', '扫描完成')
  await vi.waitFor(() => expect(page.find('已经取出').closest('.dialog')!.textContent).toContain('上衣 白/120码 ×2'))
  await page.tap('返回')
  expect(page.text()).toContain('上衣 白/120码 ×2')
  await page.tap('扫描完成')
  await vi.waitFor(() => page.find('已经取出'))
  await page.tap('已经取出', '提交')
  await made('XC1')
  expect(page.sent('SaleDn2/CreateAppInvDo')[0].invDoDtlReview).toMatchObject([{ skuId: 1 }, { skuId: 119 }])
})

test('a piece that isn’t in the warehouse is refused where goods go out, and one that blocks the booking is found and taken off', async () => {
  lines = [line(2, 3, { barCode: '6922', uniqueMgt: true })]
  const rules = Object.entries({ Sys0025: '1', Sys0027: '7', Sys0028: '3', Sale0025: '0' }).map(
    ([paraCode, paraValue]) => ({ paraCode, paraValue }),
  )
  await openShipment('salesOutboundScan', '0', {
    // It is not the one that the clerk scans in by default.
    'SaleDn2/GetDnAppList': { items: [{ ...shipment, stockId: 33, stockName: '外仓' }], totalCount: 1 },
    'BasParaConfig/GetParasByCodes': rules,
    'SkuManagement/ScanCode': ({ fields }: { fields: Record<string, unknown> }) =>
      fields.skuCode === '6922003' ? refused('唯一码 6922003 不在当前仓库') : { skuId: 2 },
    'SaleDn2/CreateAppInvDo': refused('唯一码 6922002 不在仓库中'),
  })
  await page.tap('开始扫描')
  expect(await scan('6922001', '6922003', '6922002')).toEqual([
    '上衣 白/2码 1',
    '唯一码 6922003 不在当前仓库',
    '上衣 白/2码 2',
  ])
  expect(page.sent('SkuManagement/ScanCode')[0]).toMatchObject({ inventoryStatus: [2], stockId: 33 })
  await submit()
  await vi.waitFor(() => expect(document.querySelector('.job-code.blamed')!.textContent).toContain('6922002'))
  expect(page.sent('SaleDn2/CreateAppInvDo')).toMatchObject([{ stockId: 33 }])
  await page.tap('去掉 6922002')
  await vi.waitFor(() => expect(document.querySelector('.scan-job-head .count-of')!.textContent).toBe('1 / 3'))
})

test('a review counts what was picked, all of it where the chain wants that', async () => {
  await openShipment('salesOutboundReviewScan', '1', { 'SaleDn2/CreateAppInvDoReview': { billCode: 'XC1' } })
  expect(await scan('691', '691')).toEqual(['上衣 白/1码 1', '不能超过拣货数'])
  await page.tap('完成', '扫描完成')
  page.find('复核数量必须等于拣货数量')
  await page.tap('继续扫描')
  await scan('692')
  await submit()
  await made('XC1')
  expect(page.sent('SaleDn2/CreateAppInvDoReview')[0]).toMatchObject({
    islReview: true,
    invDoDtlReview: [{ qty: 1 }, { qty: 1 }],
  })
})
