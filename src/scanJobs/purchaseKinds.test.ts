import { expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { closeSQL, mainFile } from '@/localdb'
import { openWindow, useLocalDatabase } from '#test/localDatabase'
import type { Replies } from '#test/openPage'
import { disk, driver, line, lines, made, open, openWork, page, putLines, scan, submit } from '#test/scanJob'
import { storage } from '#test/storage'
import './ScanJobList.vue'
import './ScanJobPage.vue'
import './ScanWorkPage.vue'

/** The end of long work is reported over a socket. */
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
    // A message may come in pieces.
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
/** The name under which codes are stored until their counts are written. */
const codesOfArrival = 'codes:scanJob/purchaseStockIn/9'
async function openArrival(button: string) {
  await open(purchase, 'pages/inv/inboundScanning/purchaseStockInScan/purchaseStockInScanList')
  vi.stubGlobal('WebSocket', Hub)
  await vi.waitFor(() => page.find('DH9'))
  await page.tap('DH9')
  await vi.waitFor(() => page.find(button))
}

test("an arrival's lines load once, counts are stored soon, and a socket reports the outcome", async () => {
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

  // A colleague may have booked goods meanwhile.
  await openArrival('继续扫描')
  expect(page.sent(`${arrivals}/QueryScanDtl`)).toHaveLength(1)
})

test('a shop scans what another organisation has bought for it', async () => {
  const list = `${arrivals}/QueryDataFirstTimeCreateInByApp`
  const office = { id: 31, ouName: '总部' }
  await open(
    { ...purchase, 'OuManagement/GetOusByTypePage': { items: [office], totalCount: 1 } },
    'pages/inv/inboundScanning/purchaseStockInScan/purchaseStockInScanList',
  )
  await page.tap('筛选', '采购组织', '总部', '确定（2）', '确定')
  await vi.waitFor(() => expect(page.sent(list)).toHaveLength(2))
  expect(page.sent(list)).toMatchObject([{ purchaseOuId: [3] }, { purchaseOuId: [31, 3], stockId: [21] }])
})

test('a piece scanned while a batch is looked up for the others gets none, and counts once', async () => {
  putLines([line(1, 5, { lotMgt: true })])
  await openArrival('开始扫描')
  await page.tap('开始扫描')
  let last: Promise<string[]> | undefined
  page.replies['InvBatchExpirationManagement/IsSkuParticipateBatch'] = () => {
    last = scan('691')
    return { isParticipateBatch: true, isBatchHave: false }
  }
  await scan('691', '691', '691', '691')
  const { run } = driver
  vi.spyOn(driver, 'run').mockImplementation(async (...asked) => {
    await new Promise((resolve) => setTimeout(resolve, 20))
    return run(...asked)
  })
  await page.type('批次 691', 'B1')
  await vi.waitFor(() => expect(last).toBeDefined())
  expect(await last).toEqual(['上衣 白/1码 5'])
  await page.tap('完成')
  page.close()
  await openArrival('继续扫描')
  await page.tap('继续扫描')
  page.find('没有批次 ×1、B1 ×4')
})

test('a piece that was taken off in the moment of a reload stays off', async () => {
  putLines([line(2, 2, { barCode: '6922', uniqueMgt: true })])
  await openArrival('开始扫描')
  await page.tap('开始扫描')
  await scan('6922001', '6922002')
  await page.tap('完成')
  await page.tap('更多', '唯一码')
  disk.limit = 0
  await page.tap('去掉 6922002')
  window.dispatchEvent(new Event('beforeunload'))
  const left: unknown = storage.get('unwrittenScans')
  page.close()
  await vi.waitFor(() => expect(console.error).toHaveBeenCalled())
  disk.limit = Infinity

  await open(purchase, 'pages/inv/inboundScanning/purchaseStockInScan/purchaseStockInScanList')
  storage.set('unwrittenScans', left)
  await vi.waitFor(() => page.find('DH9'))
  await page.tap('DH9')
  await vi.waitFor(() => expect(document.body.textContent).toContain('2码 1/2'))
})

test.each([
  ['a socket that closes leaves it open', () => Hub.last.onclose!(), '上次提交没有收到结果'],
  [
    'a refusal is shown in its own words',
    () => Hub.last.tell({}, { type: 1, target: 'CreateComplete', error: '已入库' }),
    '已入库',
  ],
])('the outcome of a submitted arrival: %s', async (_case, end, words) => {
  await openArrival('开始扫描')
  await page.tap('开始扫描')
  await scan('691')
  await submit()
  await vi.waitFor(() => expect(page.sent(`${arrivals}/CreateByScan`)).toHaveLength(1))
  end()
  await vi.waitFor(() => expect(page.text()).toContain(words))
  await vi.waitFor(() => expect(page.sent(`${arrivals}/QueryScanDtl`)).toHaveLength(3))
  expect(page.text().includes('可能已经入账')).toBe(words !== '已入库')
})

test("an arrival isn't submitted without its socket, and another request checks the sign-in", async () => {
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
  await vi.waitFor(() => page.find('没有提交：没有连上服务器，请稍后再试'))
  await vi.waitFor(() => expect(page.sent(`${arrivals}/QueryScanDtl`)).toHaveLength(3))
  expect([page.sent(`${arrivals}/CreateByScan`), page.text()]).toEqual([[], expect.stringContaining('继续扫描')])
})

test('a window that had to close the database goes on from the counts of another window', async () => {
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

  // Of a long arrival some counts are not written yet: the disk was full.
  putLines([line(1, 9)])
  await openArrival('开始扫描')
  await page.tap('开始扫描')
  await scan('691')
  await vi.waitFor(() => expect(storage.get(codesOfArrival)).toBeUndefined())
  disk.limit = 0
  await scan('691')
  await vi.waitFor(() => page.find('设备存储空间不足，数据未保存，请清理空间后重试'))
  disk.limit = Infinity
  await countElsewhere('purchaseStockIn')
  expect(await scan('691')).toEqual(['上衣 白/1码 4'])
})

test('a piece counts once, whether the app was killed before or after its count was written', async () => {
  await openArrival('开始扫描')
  await page.tap('开始扫描')
  // Checked before the scan and right after it: a busy machine may have written the count by the time of its answer.
  const disks = [disk.afterCrash()]
  const scanned = scan('691')
  await nextTick()
  const codes = storage.get(codesOfArrival)
  await scanned
  await vi.waitFor(() => expect(storage.get(codesOfArrival)).toBeUndefined())
  disks.push(disk.afterCrash())

  for (const [index, left] of disks.entries()) {
    page.close()
    useLocalDatabase(left)
    const button = ['开始扫描', '继续扫描'][index]
    await openArrival(button)
    storage.set(codesOfArrival, codes)
    if (!index) {
      await page.tap('扫描完成')
      page.find('还有 1 个条码没有计入，请先打开扫描页')
    }
    await page.tap(button)
    await vi.waitFor(() => expect(storage.get(codesOfArrival)).toBeUndefined())
    expect(document.querySelector('.scan-work-head .count-of')!.textContent).toBe('1 / 3')
  }
})
