import { expect, test, vi } from 'vitest'
import { noConnection, openPage, refused, storeUser, type Sent } from '#test/openPage'
import {
  putLines,
  transfer,
  line,
  lines,
  page,
  replies,
  open,
  openWork,
  scan,
  submission,
  submit,
  submitAllTheSame,
  made,
  disk,
} from '#test/scanJob'
import './ScanJobList.vue'
import './ScanJobPage.vue'
import './ScanWorkPage.vue'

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
  // Codes that didn't count are shown before the page closes.
  await page.tap('完成')
  expect(page.text()).toContain('999 扫描失败，当前明细不存在！')
  await page.tap('仍然离开', '扫描完成')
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

test("a submission that is still on its way isn't reported as a lost answer", async () => {
  let answer = (_result: object) => {}
  await openWork({ [submission]: () => new Promise((resolve) => (answer = resolve)) })
  await scan('691')
  await submit()
  await vi.waitFor(() => expect(page.sent(submission)).toHaveLength(1))
  expect(page.text()).not.toContain('没有收到结果')
  answer({ billCode: 'RK1' })
  await made('RK1')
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

test('each batch is a line, and a piece counts once by its unique code, which is submitted', async () => {
  putLines([
    line(1, 1, { batchNo: 'B1' }),
    line(1, 2, { batchNo: 'B2' }),
    line(2, 2, { barCode: '6922', uniqueMgt: true }),
  ])
  await openWork({ [submission]: { billCode: 'RK1' } })
  expect(await scan('691', '691B1', '691', '6922001', '6922001', '6922')).toEqual([
    '上衣 白/1码 B1 1',
    '不能超过调拨出库数量',
    '上衣 白/1码 B2 1',
    '上衣 白/2码 1',
    '这一件已经扫过，没有再次计入',
    '上衣 白/2码 2',
  ])
  await page.tap('反扫（减去）')
  expect(await scan('6922', '6922')).toEqual(['上衣 白/2码 1', '请扫描要减去的那一件的唯一码'])
  await submitAllTheSame()
  await made('RK1')
  expect(page.sent(submission)[0].skuQtyList).toMatchObject([
    { batchNo: 'B1', qty: 1 },
    { batchNo: 'B2', qty: 1 },
    { skuId: 2, qty: 1, productUniqueCodes: ['6922001'] },
  ])
})

test('goods that a bill has from two orders are expected in the sum of both quantities', async () => {
  putLines([line(1, 2), line(2, 1), line(1, 1)])
  await openWork({ [submission]: { billCode: 'RK1' } })
  expect(await scan('691', '691', '691', '691')).toEqual([
    '上衣 白/1码 1',
    '上衣 白/1码 2',
    '上衣 白/1码 3',
    '不能超过调拨出库数量',
  ])
  await submitAllTheSame()
  await made('RK1')
  expect(page.sent(submission)[0].skuQtyList).toMatchObject([{ skuId: 1, qty: 3 }])
})

test('a bill expects each line once, even if the service returns all lines at once', async () => {
  putLines(Array.from({ length: 301 }, (_, at) => line(at + 1, 1)))
  await openWork()
  expect(await scan('691', '691')).toEqual(['上衣 白/1码 1', '不能超过调拨出库数量'])
})

test('the maker’s own barcode counts for the line of its goods, unless each piece has a code of its own', async () => {
  putLines([line(1, 2), line(2, 1, { uniqueMgt: true })])
  await openWork({
    'BasParaConfig/GetParasByCodes': ['Sys0025', 'Sys0026'].map((paraCode) => ({ paraCode, paraValue: '1' })),
    'SkuManagement/ScanCode': ({ fields }: Sent) => ({ skuId: fields.skuCode === 'Q1' ? 1 : 2, skuCode: 'S' }),
  })
  expect(await scan('Q1', 'Q2')).toEqual(['上衣 白/1码 1', '启用唯一码的商品只能扫描唯一码'])
  page.replies['SkuManagement/ScanCode'] = noConnection()
  expect(await scan('Q1')).toEqual(['没有查到，请再扫一次'])
})

test("a count survives closing the app, and a piece that can't be stored doesn't count", async () => {
  await openWork()
  await scan('691')
  page.close()
  await openWork({}, '继续扫描')
  expect(await scan('691')).toEqual(['上衣 白/1码 2'])
  disk.limit = 0
  expect(await scan('692')).toEqual(['设备存储空间不足，数据未保存，请清理空间后重试'])
  expect(document.querySelector('.scan-work-head .count-of')!.textContent).toBe('2 / 3')
})

test('goods are booked in the batch of their label, or in the one that the clerk enters', async () => {
  putLines([line(1, 3, { lotMgt: true }), line(2, 1)])
  await openWork({
    [submission]: { billCode: 'RK1' },
    'InvBatchExpirationManagement/IsSkuParticipateBatch': { isParticipateBatch: true, isBatchHave: false },
  })
  expect(await scan('691B1')).toHaveLength(1)
  await page.type('批次 691', 'B9')
  await vi.waitFor(() => page.find('1 件都改成了批次 B9。新的一批请扫完再填'))
  await page.type('批次 691', 'B1')
  expect(await scan('691', '691', '692')).toHaveLength(3)
  await page.tap('完成', '扫描完成')
  page.find('请在扫描页选择批次：上衣 白/1码')
  await page.tap('继续扫描')
  await vi.waitFor(() => page.find('批次 691'))
  await page.type('批次 691', 'B2')
  await vi.waitFor(() => expect(page.text()).toContain('B1 ×1、B2 ×2'))
  expect(page.text()).not.toContain('都改成了批次 B2')
  // Now each piece has its batch: a number for the next ones would take them all along.
  await page.type('批次 691', 'B3')
  await vi.waitFor(() => page.find('新的一批扫完再填；要改，请点放大镜'))
  expect(page.text()).toContain('B1 ×1、B2 ×2')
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

test('a label with its batch may be as long as the code of a single piece', async () => {
  putLines([line(1, 1, { lotMgt: true, barCode: '69145' })])
  await openWork()
  expect(await scan('69145B1')).toEqual(['上衣 白/1码 1'])
})

test("goods with unique codes have to be scanned by them, even if the bill doesn't say so", async () => {
  const coded = {
    'BasParaConfig/GetParasByCodes': ['Sys0025', 'Sys0026'].map((paraCode) => ({ paraCode, paraValue: '1' })),
  }
  await openWork({
    ...coded,
    'SkuManagement/ScanCode': ({ fields }: Sent) =>
      fields.skuCode === '691' ? null : { skuId: 2, barcode: fields.skuCode, uniqueMgt: true },
  })
  // The second one is the maker's own barcode. Each label is asked about once.
  expect(await scan('692', '4902', '691', '691')).toEqual([
    expect.stringContaining('只能扫描唯一码'),
    expect.stringContaining('只能扫描唯一码'),
    '上衣 白/1码 1',
    '上衣 白/1码 2',
  ])
  expect(page.sent('SkuManagement/ScanCode')).toHaveLength(3)
  page.close()
  // The service doesn't answer: the piece counts, and the next one doesn't wait.
  await openWork({ ...coded, 'SkuManagement/ScanCode': noConnection() }, '继续扫描')
  expect(await scan('692', '692')).toEqual(['上衣 白/2码 1', expect.stringContaining('不能超过')])
  expect(page.sent('SkuManagement/ScanCode')).toHaveLength(1)
})

test('several pieces without a batch all count, even if the batch comes as null', async () => {
  await openWork({
    'SkuManagement/ScanCode': ({ fields }: Sent) => ({ skuId: 1, productUniqueCode: fields.skuCode, batchNo: null }),
    [submission]: { billCode: 'RK1' },
  })
  await scan('U1', 'U2')
  await submit()
  await made('RK1')
  expect(page.sent(submission)[0].skuQtyList).toMatchObject([{ skuId: 1, qty: 2 }])
})

test('a count stays open and unsent without a network, and its lines are renewed afterwards', async () => {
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

test("a partly submitted bill isn't listed as not yet scanned", async () => {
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

test("a job asks before it resubmits after a lost answer, and booked pieces aren't sent again", async () => {
  await openWork({ [submission]: noConnection() })
  await scan('691')
  await submit()
  await vi.waitFor(() => page.find('上次提交没有收到结果，可能已经入账：提交前来源数量 3，现在 3。'))
  expect(page.sent(`${transfer}/QueryScanDtl`)).toHaveLength(3)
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

test('after a lost answer the clerk says whether pieces now missing from the bill were theirs', async () => {
  await openWork({
    [submission]: () => {
      putLines([line(1, 1), line(2, 1)])
      return noConnection()
    },
  })
  await scan('691')
  await submit()
  await vi.waitFor(() => page.find('上衣 白/1码：提交 1，来源数量 2 → 1'))
  // If a colleague has closed the receipt, goods that never arrived are no longer open either.
  page.find('没有收到提交结果，也可能是别人扫描了同样的商品。请核对：')
  // Going back decides nothing.
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await vi.waitFor(async () => {
    await page.tap('DB&7')
    page.find('上衣 白/1码：提交 1，来源数量 2 → 1')
  })
  await page.tap('已经入账')
  // A receipt is closed with what has come. It may be opened again, and is counted from 0 then.
  await vi.waitFor(() => page.find('已提交。'))
  expect(page.text()).not.toContain('继续扫描')
  await page.tap('返回列表', 'DB&7')
  await vi.waitFor(() => page.find('已提交。继续扫描从 0 开始。'))
  await page.tap('继续扫描')
  expect(await scan('691', '691')).toEqual(['上衣 白/1码 1', '不能超过调拨出库数量'])
})

const notSubmitted = '单据已没有待扫描的商品，本机扫描的 1 件没有提交。核对后请在“更多”中清空。'
test.each([
  ['whole', 3, notSubmitted],
  // The missing pieces may be the ones on the shelf.
  ['without some', 2, '入库单少收了商品，可能就是本机扫描的 1 件。是的话，入库单反审核后，从列表打开再提交。'],
])(
  'a transfer that a colleague received %s explains the scanned pieces, and wants none back',
  async (_case, inQty, note) => {
    await openWork()
    await scan('691')
    putLines([line(1, 0), line(2, 0)])
    page.replies[`${transfer}/GetDtlResult`] = {
      pagedResultDtoList: { items: [], totalCount: 0 },
      totalDto: { outQty: 3, inQty },
    }
    await page.tap('完成', '扫描完成')
    await vi.waitFor(() => page.find('没有提交：单据已没有待扫描的商品。'))
    page.find(note)
    expect(page.text()).not.toMatch(/取出|继续扫描/)
    await page.tap('返回列表')
    await vi.waitFor(() => page.find('DB&7'))
  },
)

test('a transfer that a colleague receives during the submission names the unsubmitted pieces', async () => {
  await openWork({
    [submission]: () => {
      putLines([line(1, 0), line(2, 0)])
      return refused('已入库')
    },
  })
  await scan('691')
  await submit()
  await vi.waitFor(() => page.find(notSubmitted))
})

test('a transfer is read again before it closes, and pieces that were added are named once', async () => {
  await openWork({ [submission]: { billCode: 'RK1' } })
  await scan('691', '691', '692')
  putLines([line(1, 4), line(2, 1)])
  await page.tap('完成', '扫描完成')
  expect(page.text()).toContain('上衣 白/1码 2 → 4')
  await page.tap('仍然提交')
  expect(page.text()).toContain('来源数量为:5')
  expect(page.text()).toContain('上衣 白/1码 ×2')
  await page.tap('取消', '扫描完成')
  expect(page.text()).not.toContain('内容已有变化')
  await page.tap('提交')
  await made('RK1')
})

test('a receipt that was counted in its form closes without a scan, and names the missing pieces', async () => {
  putLines([line(1, 1)])
  const received = (inQty: number) => ({
    [`${transfer}/GetDtlResult`]: { pagedResultDtoList: { items: [], totalCount: 0 }, totalDto: { outQty: 3, inQty } },
  })
  // The quantity that was sent may have been filled in with the transfer: nobody has counted it.
  const filledIn = { id: 7, billCode: 'DB&7', outQty: 3, inQty: 3, outStockName: '总仓', businessStatus: 3 }
  await open({
    ...received(0),
    [`${transfer}/QueryMoveInoutData`]: { items: [filledIn], totalCount: 1 },
    [submission]: { billCode: 'RK1' },
  })
  await vi.waitFor(() => page.find('0 / 3'))
  await page.tap('DB&7', '扫描完成')
  expect(page.text()).toContain('当前扫描数量为:0')
  Object.assign(page.replies, received(3))
  await page.tap('确定', '扫描完成')
  expect(page.text()).toContain('当前扫描数量为:0')
  Object.assign(page.replies, received(2))
  await page.tap('确定', '扫描完成')
  // A piece that was counted already would be taken for the missing one.
  expect(page.text()).toContain('单据中已清点 2 件，还少 1 件。只扫描后来找到的。')
  expect(page.text()).toContain('上衣 白/1码 ×1')
  await page.tap('提交')
  await made('RK1')
  expect(page.sent(submission)).toMatchObject([{ sourceId: 7, skuQtyList: [] }])
})

test("page and submission say so as long as the counts in the receipt's form are unknown", async () => {
  const form = `${transfer}/GetDtlResult`
  putLines([line(1, 2, { barCode: '6922', uniqueMgt: true })])
  await openWork({ [form]: noConnection(), [`${transfer}/UniqueDtl`]: { items: [{ productUniqueCode: '6922001' }] } })
  expect(await scan('6922001', '6922002')).toEqual(['这一件已经扫过，没有再次计入', '上衣 白/1码 1'])
  await page.tap('完成')
  expect(page.text()).toContain('没有查到单据中已清点的件数')
  await page.tap('扫描完成')
  expect(page.find('提交').closest('.dialog')!.textContent).toContain('没有查到单据中已清点的件数')
  page.replies[form] = {
    pagedResultDtoList: { items: [], totalCount: 0 },
    totalDto: { outQty: 200, inQty: 198 },
  }
  await page.tap('取消', '扫描完成')
  expect(page.find('提交').closest('.dialog')!.textContent).toContain('单据中已清点 198 件，还少 2 件')
})

test('a shop without a warehouse isn’t shown the bills of all others', async () => {
  const CurrentShop = { id: 11, name: '人民路店' }
  const list = 'pages/inv/inboundScanning/transferStockInScan/transferStockInScanList'
  const alone = await openPage(list, { user: storeUser, storage: { CurrentShop }, replies })
  await vi.waitFor(() => alone.find('当前用户没有仓库'))
  expect(alone.sent(`${transfer}/QueryMoveInoutData`)).toEqual([])
  alone.close()
})

test("a bill that is only partly loaded can't be scanned", async () => {
  await open({
    [`${transfer}/QueryScanDtl`]: ({ fields }: { fields: Record<string, unknown> }) =>
      Number(fields.skipCount) ? refused('稍后再试') : { items: lines, totalCount: 900 },
  })
  await vi.waitFor(() => page.find('DB&7'))
  await page.tap('DB&7')
  await vi.waitFor(() => page.find('稍后再试'))
  expect(page.text()).not.toContain('开始扫描')
})

test.each(['Detail', 'Work'])('a scan page without a bill points to the list of bills: %s', async (name) => {
  const alone = await openPage(`pages/inv/inboundScanning/transferStockInScan/transferStockInScan${name}`)
  await vi.waitFor(() => alone.find('请从扫描单据列表打开'))
  alone.find('返回')
  alone.close()
})
