import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearScanWork } from '@/localdb'
import { startScanInputs } from '@/scan'
import { useLocalDatabase } from '#test/localDatabase'
import { openPage, storeUser, type Replies } from '#test/openPage'
import './ScanJobList.vue'
import './ScanJobPage.vue'
import './ScanWorkPage.vue'

startScanInputs()
const { disk } = useLocalDatabase()

const transfer = 'InvMoveInoutManagement'
const line = (skuId: number, qty: number, more = {}) => ({
  skuId, productId: 5, unitId: 1, barCode: `69${skuId}`, productCode: 'P5', productName: '上衣', specValueName: `白,${skuId}码`, outQty: qty, ...more,
})
let lines = [line(1, 2), line(2, 1)]

let page: Awaited<ReturnType<typeof openPage>>
let now = 0
beforeEach(async () => {
  lines = [line(1, 2), line(2, 1)]
  vi.spyOn(performance, 'now').mockImplementation(() => now)
  vi.spyOn(console, 'error').mockReturnValue()
  await clearScanWork('transferStockIn')
})
afterEach(() => {
  disk.limit = Infinity
  page?.close()
})

const replies: Replies = {
  'BasParaConfig/GetParasByCodes': Object.entries({ Sys0025: '1', Sys0027: '6', Sys0028: '3', Sys_batchmanagement: '1', Sys0036: '9', Sys0035: '2' })
    .map(([paraCode, paraValue]) => ({ paraCode, paraValue })),
  'EmployeeManagement/GetLoginUserEmployeeDto': { employeeStocks: [{ stockId: 20, stockId_StockName: '总仓' }] },
  [`${transfer}/QueryMoveInoutData`]: () => ({ items: [{ id: 7, billCode: 'DB&7', outQty: 3, outStockName: '总仓', inStockName: '一店', businessStatus: 3 }], totalCount: 1 }),
  [`${transfer}/GetDtlResult`]: () => ({ pagedResultDtoList: { items: lines, totalCount: lines.length } }),
}

async function open(more: Replies = {}, address = 'pages/inv/inboundScanning/transferStockInScan/transferStockInScanList') {
  page = await openPage(address, {
    user: storeUser, storage: { CurrentShop: { stockId: 21, stockName: '一店' } as never }, replies: { ...replies, ...more },
  })
}
/** From the list to the page where the job is scanned. */
async function openWork(more: Replies = {}) {
  await open(more)
  await vi.waitFor(() => page.find('DB&7'))
  await page.tap('DB&7')
  await vi.waitFor(() => page.find('0 / 3'))
  await page.tap('开始扫描')
  await vi.waitFor(() => page.find('0 / 2'))
}
async function scan(code: string) {
  now += 400
  const before = document.querySelector('.scan-answer')?.innerHTML
  window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } }))
  await vi.waitFor(() => expect(document.querySelector('.scan-answer')!.innerHTML).not.toBe(before))
  return [...document.querySelectorAll('.scan-answer p, .scan-answer b')].map((part) => part.textContent).join(' ')
}

test('a transfer is scanned piece by piece, and becomes a receipt', async () => {
  await openWork({ [`${transfer}/CreateByScan`]: { isSuccess: true, billCode: 'RK1' } })
  expect([await scan('691'), await scan(' 691 '), await scan('691'), await scan('999')]).toEqual([
    '上衣 白/1码 1', '上衣 白/1码 2', '不能超过调拨出库数量', '扫描失败，当前明细不存在！',
  ])
  await page.tap('反扫（减去）')
  expect([await scan('692'), await scan('691')]).toEqual(['反扫描失败，当前明细不存在！', '上衣 白/1码 1'])
  await page.tap('完成', '扫描完成')
  expect(page.text()).toContain('上衣 白/2码 ×1')
  await page.tap('提交')
  await vi.waitFor(() => page.find('已生成单据 RK1'))
  expect(page.sent(`${transfer}/CreateByScan`)).toEqual([
    { sourceId: 7, isEffective: true, skuQtyList: [{ skuId: 1, productId: 5, unitId: 1, batchNo: '', qty: 1 }] },
  ])
})
