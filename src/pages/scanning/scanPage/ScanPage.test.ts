import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import type { ScanPageQuestion, ScanRow } from '@/bills/questions'
import { definePages, events, registerPages } from '@/platform'
import { startScanInputs } from '@/scan'
import { noConnection, openPage, refused, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'

startScanInputs()
registerPages(
  definePages('test', { bill: { load: async () => ({ default: defineComponent(() => () => h('p', '单据')) }) } }),
)

const shirt = {
  skuId: 1,
  skuCode: 'S1',
  barcode: '6901',
  productId: 5,
  productCode: 'P5',
  productName: '上衣',
  specName: '白',
  retailPrice: 129,
}
const coat = { ...shirt, skuId: 2, skuCode: 'S2', barcode: '6902', productName: '大衣', uniqueMgt: true }
const cream = { ...shirt, skuId: 3, skuCode: 'S3', barcode: '6903', productName: '护理液', lotMgt: true, validDays: 10 }
const codes: Record<string, object> = {
  6901: shirt,
  6902: coat,
  u7: { ...coat, productUniqueCode: 'U7' },
  '6903B1': { ...cream, batchNo: 'B1' },
  '6903B2': { ...cream, batchNo: 'B2' },
  '6903B3': { ...cream, batchNo: 'B3' },
}
const parameters = { Sys0025: '1', Sys0026: '1', Sys_batchmanagement: '1' }
const replies: Replies = {
  'BasParaConfig/GetParasByCodes': Object.entries(parameters).map(([paraCode, paraValue]) => ({ paraCode, paraValue })),
  'SkuManagement/ScanCode': ({ fields }: Sent) =>
    codes[String(fields.skuCode)] ?? refused(`条码或唯一码: ${fields.skuCode}不存在`),
  'CodeToSkuService/GetBatchNo': ({ fields }: Sent) =>
    fields.batchNo === 'B1' ? { productionDate: '2026-03-01T00:00:00Z', validDays: 10 } : null,
}
const batchConfig = { billType: 13, billId: 8, stockId: 20, ouId: 3 }

let page: Awaited<ReturnType<typeof openPage>>
let stops: (() => void)[] = []
afterEach(() => {
  for (const stop of stops.splice(0)) stop()
  page.close()
})
const listen: typeof events.on = (name, handler) => {
  const stop = events.on(name, handler)
  stops.push(stop)
  return stop
}

async function open(fastConfig: ScanPageQuestion = {}, more: Parameters<typeof openPage>[1] = {}) {
  page = await openPage('test/bill', {
    replies: { ...replies, ...more.replies },
    storage: { fastConfig: { outOuId: 3, ...fastConfig }, ...more.storage },
  })
  await page.stack.open('pages/inv/offlineScan/offlineScan')
  await vi.waitFor(() => expect(document.querySelector('.scan-answer')).toBeTruthy())
  await page.settle()
}

/** The lines that this window had scanned before its reload. */
const leftLines = (held: object[]) => ({
  windowName: 'w1',
  'typed:pages/inv/offlineScan/offlineScan': { held, window: 'w1', at: Date.now() },
})

const chosen = (batchNo: string, nowQty: number) => ({
  billId: 0,
  skuId: 3,
  productionDate: '',
  expirationDate: '',
  batchNo,
  nowQty,
})

/** The page's answers to the codes, as the clerk reads them. */
async function scan(...texts: string[]) {
  const answers: string[] = []
  for (const code of texts) {
    // Another code comes first: the same one at once would be a repeat.
    window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } }))
    await page.settle()
    await new Promise((resolve) => setTimeout(resolve, 25))
    const answer = document.querySelector('.scan-answer')!
    answers.push([...answer.querySelectorAll('p, b')].map((part) => part.textContent).join(' '))
  }
  return answers
}
const later = () => vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1000)

beforeEach(() => void vi.restoreAllMocks())

test('scanned codes are counted or taken back, and an unknown code is looked up only once', async () => {
  await open()
  expect(await scan('6901', '6902', '6901', '6999', '6901', '6999')).toEqual([
    '上衣 白 1',
    '大衣 白 1',
    '上衣 白 2',
    '条码或唯一码: 6999不存在',
    '上衣 白 3',
    '条码或唯一码: 6999不存在',
  ])
  expect(await scan('6901', '6901')).toEqual(['上衣 白 4', '重复扫码，没有再次计入'])
  await page.tap('反扫描(删除)')
  later()
  expect(await scan('6902', '6901')).toEqual(['大衣 白 0', '上衣 白 3'])
  expect(page.sent('SkuManagement/ScanCode').map(({ skuCode }) => skuCode)).toEqual(['6901', '6902', '6999'])
  expect(page.find('确定（3 件）')).toBeTruthy()
})

const numberField = () => document.querySelector<HTMLInputElement>('.stepper input')!

test('a piece that is scanned with a handheld is added to the quantity that was just typed', async () => {
  await open()
  await scan('6901')
  numberField().focus()
  await page.type('上衣', '12')
  later()
  await scan('6901')
  numberField().blur()
  await page.settle()
  page.find('确定（13 件）')
})

test.each([
  ['tapped before the goods that it was meant for are there is tapped again', '', '请再点一次数量'],
  ['half typed keeps its field', '3', '大衣'],
])('when scanned goods arrive late, a quantity that is %s', async (_case, typed, words) => {
  let arrive = () => {}
  const late = new Promise<void>((resolve) => (arrive = resolve))
  const replies = {
    'SkuManagement/ScanCode': ({ fields }: Sent) => (fields.skuCode === '6901' ? shirt : late.then(() => coat)),
  }
  await open({}, { replies })
  await scan('6901', '6902')
  const field = numberField()
  field.focus()
  if (typed) await page.type('上衣', typed)
  arrive()
  await vi.waitFor(() => page.find('大衣'))
  await vi.waitFor(() => page.find(words))
  await new Promise((resolve) => setTimeout(resolve, 5))
  expect(document.activeElement).toBe(typed ? field : document.querySelector('.scan-anchor'))
})

test('the count shown after a scan includes all pieces of the goods, even on separate lines', async () => {
  await open({ accumulation: false })
  expect(await scan('6901', '6902', '6901')).toEqual(['上衣 白 1', '大衣 白 1', '上衣 白 2'])
})

test('a scanned code that ends with Tab counts, and Tab in an empty field moves to the next field', async () => {
  await open()
  const field = page.find('扫描或输入条码')
  const tab = () => field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true, cancelable: true }))
  const goesOn: boolean[] = []
  for (const code of ['6901', '', '6902']) {
    field.focus()
    if (code) await page.type('扫描或输入条码', code)
    goesOn.push(tab())
    await new Promise((resolve) => setTimeout(resolve, 25))
  }
  expect(goesOn).toEqual([false, true, false])
  expect(page.find('确定（2 件）')).toBeTruthy()
})

test('each line shows how many pieces the bill has saved, also when its goods are scanned again', async () => {
  listen('getDtlQty', ({ skuId }, answer) => skuId === 1 && answer(5))
  await open({ showDtlQtyIsShow: true }, { storage: { showDtlQty: true } })
  await scan('6901')
  expect(page.text()).toContain('明细数量：5')
  await page.tap('反扫描(删除)')
  later()
  await scan('6901')
  expect(page.text()).not.toContain('明细数量：')
  await page.tap('反扫描(删除)')
  later()
  await scan('6902', '6901')
  expect(page.text().match(/明细数量：\d/g)).toEqual(['明细数量：5', '明细数量：0'])
})

test('codes being looked up still count after 反扫描 is tapped, and a refused one keeps the page open', async () => {
  let arrive = () => {}
  const late = new Promise<void>((resolve) => (arrive = resolve))
  const answer = replies['SkuManagement/ScanCode'] as (sent: Sent) => unknown
  await open({}, { replies: { 'SkuManagement/ScanCode': (sent: Sent) => late.then(() => answer(sent)) } })
  await scan('6901', '6999', '6902')
  await page.tap('反扫描(删除)', '确定（0 件）')
  arrive()
  await vi.waitFor(() => page.find('确定（2 件）'))
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(page.stack.top?.route).toBe('pages/inv/offlineScan/offlineScan')
})

test.each([
  ['which goods were refused', '6901', '启用唯一码的商品只能扫描唯一码'],
  ['that the refused goods count after all', 'u7', '刚刚扫描'],
])('after the next scan the scan page says %s', async (_case, code, words) => {
  let arrive = () => {}
  const late = new Promise<void>((resolve) => (arrive = resolve))
  const answer = replies['SkuManagement/ScanCode'] as (sent: Sent) => unknown
  await open(
    { hasUnique: true, uniqueByMode: true },
    { replies: { 'SkuManagement/ScanCode': (sent: Sent) => late.then(() => answer(sent)) } },
  )
  await scan('6902', code)
  arrive()
  await vi.waitFor(() => page.find('确定（1 件）'))
  expect(document.querySelector('.scan-answer')?.textContent).toContain(words)
})

test("a scan that fails without a network isn't counted, and the same code works afterwards", async () => {
  await open({}, { replies: { 'SkuManagement/ScanCode': noConnection() } })
  expect(await scan('6901')).toEqual(['网络连接异常！'])
  page.replies['SkuManagement/ScanCode'] = shirt
  later()
  expect(await scan('6901')).toEqual(['上衣 白 1'])
})

test('goods with unique codes or batches are counted only by a valid code or an existing batch', async () => {
  await open({ hasUnique: true, uniqueByMode: true, batchConfig })
  expect(await scan('6902', 'u7', '6903B1', 'u7', '6903B2')).toEqual([
    '启用唯一码的商品只能扫描唯一码',
    '大衣 白 1',
    '护理液 白 1',
    '唯一码已录入，不能重复录入',
    '批次 B2 该仓库不存在，请到批次管理中维护',
  ])
  // The coat is there already, so it isn't reported as missing.
  await page.tap('确定（2 件）')
  expect(page.text()).toContain('2 个条码没有计入 6902 ')
  await page.tap('继续')
  expect(storage.get('fastResult')).toMatchObject([
    { skuId: 3, batchNo: 'B1', expirationDate: '2026-03-11T00:00:00.000Z', qty: 1 },
    { skuId: 2, productUniqueCode: ['U7'], qty: 1 },
  ])
  expect(page.stack.top?.route).toBe('test/bill')
})

test('goods with both codes and batches let the user choose a batch when their label is scanned', async () => {
  const rules = Object.entries({ ...parameters, Sys0026: '0' })
  const both = { ...coat, lotMgt: true }
  await open(
    { hasUnique: true, uniqueByMode: true, batchConfig },
    {
      replies: {
        'BasParaConfig/GetParasByCodes': rules.map(([paraCode, paraValue]) => ({ paraCode, paraValue })),
        'SkuManagement/ScanCode': ({ fields }: Sent) =>
          fields.skuCode === 'u7' ? { ...both, productUniqueCode: 'U7' } : both,
      },
    },
  )
  await scan('u7')
  expect(page.text()).not.toContain('批次 -')
  await scan('6902')
  await page.tap('批次 -')
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/inv/selectBatch/selectBatch'))
  await page.stack.back()
  const { modifyItem } = storage.get('selectBatch')!
  events.emit('selectBatchResult', { data: [chosen('B1', 2)], modifyItem })
  await vi.waitFor(() => page.find('批次 B1'))
  await page.tap('确定（2 件）')
  expect(storage.get('fastResult')).toMatchObject([{ skuId: 2, batchNo: 'B1', qty: 2, productUniqueCode: ['U7'] }])
})

test('an unknown batch can be created while scanning, and the chosen batches become lines', async () => {
  await open(
    { batchConfig: { ...batchConfig, isAdd: true } },
    { replies: { 'InvBatchExpirationManagement/Create': null } },
  )
  expect(await scan('6903B2')).toEqual(['批次 B2 还没有建立，保存批次后计入'])
  expect(storage.get('selectBatch')).toMatchObject({ skuId: 3, batchNo: 'B2', billType: 0, stockId: 20 })
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/inv/addBatch/addBatch'))
  await page.tap('保存')
  await vi.waitFor(() => page.find('确定（1 件）'))
  // The note that it didn't count is gone: else the clerk would scan it again.
  await vi.waitFor(() => expect(page.text()).not.toContain('没有计入'))
  await page.tap('批次 B2')
  expect(storage.get('selectBatch')).toMatchObject({ batchNoMap: { B2: 1 }, modifyItem: { skuId: 3 }, modifyIndex: 0 })
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/inv/selectBatch/selectBatch'))
  await page.stack.back()
  const { modifyItem } = storage.get('selectBatch')!
  events.emit('selectBatchResult', { data: [chosen('B1', 4), chosen('B3', 3)], modifyItem })
  await vi.waitFor(() => page.find('确定（7 件）'))
})

test('batches that were being chosen during a reload are counted', async () => {
  const row = { ...cream, batchNo: 'B1', qty: 1, productUniqueCode: [] }
  await open({ batchConfig }, { storage: leftLines([row]) })
  events.emit('selectBatchResult', { data: [chosen('B1', 3), chosen('B2', 2)], modifyItem: row })
  await vi.waitFor(() => page.find('确定（5 件）'))
})

test('codes that are scanned before a new batch has been created wait for it, and none is lost', async () => {
  await open(
    { batchConfig: { ...batchConfig, isAdd: true } },
    { replies: { 'InvBatchExpirationManagement/Create': null } },
  )
  for (const code of ['6903B2', '6901', '6903B3'])
    window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } }))
  for (const batchNo of ['B2', 'B3']) {
    await vi.waitFor(() =>
      expect([page.stack.top?.route, storage.get('selectBatch')?.batchNo]).toEqual([
        'pages/inv/addBatch/addBatch',
        batchNo,
      ]),
    )
    await page.tap('保存')
  }
  await vi.waitFor(() => page.find('确定（3 件）'))
})

test('a piece that is scanned while the bill checks the chosen batches is added to them', async () => {
  const row = { ...cream, batchNo: 'B1', qty: 1, productUniqueCode: [] }
  let answer: (() => void) | undefined
  listen('scanValidate', (_question, tell) => {
    if (answer) tell({})
    else answer = () => tell({})
  })
  await open({ batchConfig, isScanValite: true }, { storage: leftLines([row]) })
  events.emit('selectBatchResult', { data: [chosen('B1', 3)], modifyItem: row })
  await vi.waitFor(() => expect(answer).toBeDefined())
  await scan('6903B1')
  answer!()
  await vi.waitFor(() => page.find('确定（4 件）'))
})

test('a user who taps 批次 while the code of an unknown batch is looked up creates that batch first', async () => {
  const row = { ...cream, batchNo: 'B1', qty: 1, productUniqueCode: [] }
  await open(
    { batchConfig: { ...batchConfig, isAdd: true } },
    { storage: leftLines([row]), replies: { 'InvBatchExpirationManagement/Create': null } },
  )
  for (const code of ['6903B2', '6901']) window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code } }))
  await page.tap('批次 B1')
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/inv/addBatch/addBatch'))
  await vi.waitFor(() => expect(document.querySelector('.loading-mask')).toBeNull())
  await page.tap('保存')
  await vi.waitFor(() => page.find('确定（3 件）'))
})

test('the bill decides about every quantity, scanned or set by hand', async () => {
  const asked: unknown[] = []
  listen('scanValidate', ({ newQty, barcode }, answer) => {
    asked.push([barcode, newQty])
    answer(newQty > 2 ? { isSuccess: false, failedMsg: '超出申请数量' } : { recordableQty: 2 - newQty })
  })
  await open({ isScanValite: true, isRecordableQty: true })
  expect(await scan('6901', '6902', '6901')).toEqual(['上衣 白 1', '大衣 白 1', '上衣 白 2'])
  expect(page.text()).toContain('可录数量：0')
  ;(page.find('上衣').closest('.goods')!.querySelector('[aria-label="增加"]') as HTMLElement).click()
  await vi.waitFor(() => page.find('超出申请数量'))
  expect(page.find('确定（3 件）')).toBeTruthy()
  expect(asked).toEqual([
    ['6901', 1],
    ['6902', 1],
    ['6901', 2],
    ['6901', 3],
  ])
  // The answer names the piece to put aside.
  const named = () => document.querySelector('.scan-answer strong')?.textContent
  expect(named()).toBe('上衣 白')
  expect((await scan('6902', '6901', '6902')).at(-1)).toBe('超出申请数量')
  expect(named()).toBe('大衣 白')
})

test('lines that were scanned before a reload show how many more pieces the bill takes', async () => {
  const asked: unknown[] = []
  listen('scanValidate', ({ barcode, newQty }, answer) => {
    asked.push([barcode, newQty])
    answer(newQty > 5 ? { isSuccess: false } : { recordableQty: 5 - newQty })
  })
  const left = leftLines([
    { ...shirt, skuId: 77, barcode: '6977', qty: 7 },
    { ...shirt, qty: 2 },
    { ...coat, qty: 1 },
    { ...cream, qty: 1 },
  ])
  await open({ isScanValite: true, isRecordableQty: true, hasUnique: true, uniqueByMode: true }, { storage: left })
  await vi.waitFor(() => expect(page.text()).toMatch(/可录数量：-2.*可录数量：3.*可录数量：4/))
  await scan('6901')
  expect(page.text()).toContain('可录数量：2')
  expect(asked).toEqual([
    ['6977', 0],
    ['6901', 0],
    ['6902', 0],
    ['6901', 3],
  ])
  await scan('u7')
  later()
  expect(await scan('u7')).toEqual(['唯一码已录入，不能重复录入'])
  expect(page.text()).toContain('可录数量：3')
})

test("a bill that has no open quantity for one earlier line isn't asked about the others", async () => {
  const asked: unknown[] = []
  listen('scanValidate', ({ barcode }, answer) => {
    asked.push(barcode)
    answer({})
  })
  await open(
    { isScanValite: true, isRecordableQty: true },
    { storage: leftLines([shirt, coat].map((sku) => ({ ...sku, qty: 1 }))) },
  )
  await page.settle()
  expect(asked).toEqual(['6901'])
})

test("a late refusal of a quantity doesn't undo a newer quantity that was set by hand", async () => {
  const answers: Parameters<Parameters<typeof events.on<'scanValidate'>>[1]>[1][] = []
  listen('scanValidate', (_question, answer) => void answers.push(answer))
  await open({ isScanValite: true }, { storage: leftLines([{ ...shirt, qty: 6 }]) })
  await page.tap('增加', '减少')
  answers[1]()
  answers[0]({ isSuccess: false, failedMsg: '超出申请数量' })
  await page.settle()
  expect(page.find('确定（6 件）')).toBeTruthy()
  await page.tap('增加', '增加')
  for (const answer of answers.slice(2)) answer({ isSuccess: false, failedMsg: '超出申请数量' })
  await vi.waitFor(() => page.find('确定（6 件）'))
})

test('the last piece of a line can be removed only by a scan, and 减少 tells the user how', async () => {
  await open()
  await scan('6901')
  await page.tap('减少')
  await vi.waitFor(() => page.find('用“反扫描”扫一次，再取消勾选'))
  page.find('确定（1 件）')
  await page.tap('反扫描(删除)')
  later()
  await scan('6901')
  page.find('确定（0 件）')
})

test.each([
  ['twelve pieces leaves one', { qty: 12 }, 1],
  ['a batch of which none is counted changes nothing', { batchNo: 'B1', qty: 0 }, 0],
])('a 0 that is typed over %s', async (_case, line, left) => {
  await open({}, { storage: leftLines([{ ...shirt, ...line }]) })
  await page.type('上衣', '0')
  document.querySelector('.stepper input')!.dispatchEvent(new Event('blur'))
  await vi.waitFor(() => page.find(`确定（${left} 件）`))
})

test("the last piece of a batch can't be tapped off, because a scan of its label wouldn't find it", async () => {
  await open({}, { storage: leftLines([{ ...shirt, batchNo: 'B1', qty: 1 }]) })
  expect((page.find('减少') as HTMLButtonElement).disabled).toBe(true)
})

test("a scanned piece that the bill doesn't answer for shows an error and isn't counted", async () => {
  await open({ isScanValite: true })
  expect(await scan('6901')).toEqual(['单据没有回应，请返回单据后重试'])
  expect(page.find('确定（0 件）')).toBeTruthy()
})

test("the scan page checks the open quantities of the source bill if the bill doesn't", async () => {
  const invReqUrl = 'https://erp.test/invenhub/api/services/app/InvPurchaseInManagement/QueryArrivalSKUQty'
  let qty = 1
  const left = {
    'InvPurchaseInManagement/QueryArrivalSKUQty': ({ body }: Sent) => {
      const [{ skuId }] = (body as { dtlInputDtos: { skuId: number }[] }).dtlInputDtos
      return skuId === 1 ? [{ skuId, qty }] : []
    },
  }
  await open({ isRecordableQty: true, mainId: 4, sourceBillNo: 'DD1', invReqUrl }, { replies: left })
  expect(await scan('6901', '6902', '6901')).toEqual([
    '上衣 白 1',
    '来源单不存在条码： S2',
    '当前条码已超可录数量，录入失败。',
  ])
  expect(page.sent('InvPurchaseInManagement/QueryArrivalSKUQty')).toMatchObject([{ sBillNo: 'DD1', id: 4 }, { id: 4 }])

  // The bill refuses the piece, since a colleague has taken it.
  expect(page.text()).toContain('可录数量：0')
  qty = 0
  await page.stack.open('test/bill')
  await page.stack.back()
  await vi.waitFor(() => expect(page.text()).toContain('可录数量：-1'))
})

test('the scan page closes once the bill has saved its lines, unless more pieces came since', async () => {
  const saved: [ScanRow[], string?][] = []
  listen('fastSave', (...given) => void saved.push(given))
  await open({ emitKey: 'fastSave', pageKey: 'transfer', isCachingData: true, cachedDataKey: 'transfer-1' })
  await scan('6901')
  await page.tap('确定（1 件）', '确定（1 件）')
  expect(saved).toEqual([[[expect.objectContaining({ skuId: 1, qty: 1 })], 'transfer']])
  expect(storage.get('unsavedScans:transfer-1')).toMatchObject({ rows: [{ skuId: 1, qty: 1 }] })
  await scan('6902')
  events.emit('fastSaveEnd')
  await vi.waitFor(() => page.find('确定（1 件）'))
  expect(page.find('大衣')).toBeTruthy()
  await page.tap('确定（1 件）')
  events.emit('fastSaveEnd')
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('test/bill'))
})

test.each([
  ['the bill has saved', () => void events.emit('fastSaveEnd'), '确定（1 件）'],
  [
    'the user has chosen on the tips page',
    () => (storage.set('stockStorageTipsResult', { operateType: 'continue' }), void page.stack.back()),
    '确定（2 件）',
  ],
])('the scan page stays open for a code that is still being looked up when %s', async (_case, goOn, left) => {
  const taken = vi.fn()
  listen('fastSave', taken)
  let arrive = () => {}
  const late = new Promise<void>((resolve) => (arrive = resolve))
  await open(
    { emitKey: 'fastSave' },
    {
      replies: {
        'SkuManagement/ScanCode': ({ fields }: Sent) => (fields.skuCode === '6901' ? shirt : late.then(() => coat)),
      },
    },
  )
  await scan('6901')
  await page.tap('确定（1 件）')
  await vi.waitFor(() => expect(taken).toHaveBeenCalled())
  await scan('6902')
  goOn()
  await page.settle()
  arrive()
  await vi.waitFor(() => page.find('大衣'))
  await vi.waitFor(() => expect(storage.get('stockStorageTipsResult')).toBeUndefined())
  await vi.waitFor(() => page.find(left))
})

test("leaving the scan page asks about lines that the bill hasn't saved, but not about saved ones", async () => {
  listen('fastSave', () => {})
  await open({ emitKey: 'fastSave' })
  await scan('6901')
  await page.tap('确定（1 件）', '返回')
  await page.tap('数据未保存,是否退出', '继续编辑')
  events.emit('fastSaveEnd')
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('test/bill'))
})

test('unsaved lines are offered at the next visit, and deleted if the user declines them', async () => {
  const row = { ...shirt, qty: 6 }
  const kept = { at: 1, rows: [row as ScanRow] }
  const unsaved = { 'unsavedScans:a': kept, 'unsavedScans:transfer-1': kept, 'unsavedScans:b': kept }
  const config = { isCachingData: true, cachedDataKey: 'transfer-1' }
  await open(config, { storage: unsaved })
  expect(page.text()).toMatch(/当前单据有未保存的数据，是否带出？\s1970-01-01 \d\d:\d\d 在本机扫描的 6 件/)
  await page.tap('带出')
  await vi.waitFor(() => page.find('确定（6 件）'))
  page.close()
  // The network hung on the last piece.
  const waiting = { waiting: [{ code: '6901', at: 5, timestamp: 5, source: 'HID_KEYBOARD' }], refused: [] }
  await open(config, { storage: { ...unsaved, 'codes:scanPage/transfer-1': waiting } })
  await page.tap('清除')
  await page.settle()
  expect(Object.keys(unsaved).filter((name) => storage.get(name))).toEqual(['unsavedScans:a', 'unsavedScans:b'])
  expect(page.find('确定（0 件）')).toBeTruthy()
})

test('pieces that the bill has saved after all are no longer offered, and newer pieces stay', async () => {
  const rows = [{ ...shirt, qty: 6 }] as ScanRow[]
  const config = { isCachingData: true, cachedDataKey: 'transfer-1' }
  await open(config, { storage: { 'unsavedScans:transfer-1': { at: 1, rows }, scanVisit: { id: 5, run: 1 } } })
  await scan('6901')
  events.emit('scansSaved', 'transfer-2', rows)
  events.emit('scansSaved', 'transfer-1', rows)
  await vi.waitFor(() => page.find('确定（1 件）'))
  events.emit('scansSaved', 'transfer-1', [{ ...rows[0], qty: 1 }])
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('test/bill'))
})

test('after a reload the scan page continues with its lines, without a question', async () => {
  const stored = leftLines([{ ...shirt, qty: 6 }])
  await open({}, { storage: stored })
  expect(await scan('6901')).toEqual(['上衣 白 7'])
  await page.tap('返回')
  await page.tap('数据未保存,是否退出', '不保存退出')
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('test/bill'))
})

test('scans in a frozen zone are refused, and scans count even while the field searches by text', async () => {
  await open({ disabled: true })
  expect(await scan('6901')).toEqual(['分区已冻结，无法扫码'])
  page.close()
  const found = { totalCount: 1, items: [shirt] }
  await open({}, { replies: { 'SkuManagement/GetProductDetail': found }, storage: { offlineScanType: 2 } })
  await page.type('商品编码、名称或条码', '上衣')
  document.querySelector('.scan-field')!.dispatchEvent(new Event('submit'))
  await vi.waitFor(() =>
    expect(page.sent('SkuManagement/GetProductDetail')).toMatchObject([
      { SearchKey: '上衣', Status: 1, andOuIdList: [3], MaxResultCount: 25 },
    ]),
  )
  await vi.waitFor(() => page.find('6901'))
  await page.tap('P5')
  await vi.waitFor(() => page.find('确定（1 件）'))
  expect(await scan('6902')).toEqual(['大衣 白 1'])
})
