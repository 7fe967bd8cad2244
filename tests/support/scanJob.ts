import { afterEach, beforeEach, expect, vi } from 'vitest'
import { startScanInputs } from '@/scan'
import { clearScanWork } from '@/scanJobs/jobTables'
import { useLocalDatabase } from './localDatabase'
import { openPage, storeUser, type Replies } from './openPage'

/** A transfer of three pieces, scanned on a handheld with a database of its own. */

startScanInputs()
export const { disk, driver } = useLocalDatabase()

export const transfer = 'InvMoveInoutManagement'
export const line = (skuId: number, qty: number, more = {}) => ({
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
export let lines = [line(1, 2), line(2, 1)]
/** Sets the lines that the bill has from now on. */
export const putLines = (now: typeof lines) => void (lines = now)

export let page: Awaited<ReturnType<typeof openPage>>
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

export const replies: Replies = {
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

export async function open(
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
export async function openWork(more: Replies = {}, button = '开始扫描') {
  await open(more)
  await vi.waitFor(() => page.find('DB&7'))
  await page.tap('DB&7')
  await vi.waitFor(() => page.find(button))
  await page.tap(button)
  await vi.waitFor(() => expect(document.querySelector('.scan-work-head')).toBeTruthy())
}
export async function scan(...codes: string[]) {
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
export const submission = `${transfer}/CreateByScan`
export const submit = () => page.tap('完成', '扫描完成', '提交')
/** Submits the job although some codes didn't count. */
export const submitAllTheSame = () => page.tap('完成', '仍然离开', '扫描完成', '提交')
export async function made(billCode: string) {
  await vi.waitFor(() => page.find(`已生成单据 ${billCode}`))
  await page.tap('确定')
}
