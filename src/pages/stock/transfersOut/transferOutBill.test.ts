import { expect, onTestFinished, test, vi } from 'vitest'
import type { TransferHeader } from '@/bills/bill'
import type { AddGoodsAnswer } from '@/bills/questions'
import { setTimeOffset, serverTime } from '@/common'
import { events, shownToast } from '@/platform'
import { noConnection, openPage, refused, storeUser, type Sent } from '#test/openPage'
import { all, bill, detail, linesOf, open, page, row, scan, sent, service, shirt, short } from '#test/transferOut'
import { storage } from '#test/storage'

test('a changed quantity is saved, and only then may the bill be sent', async () => {
  await open('id=57')
  await page.tap('增加')
  await page.tap('送审')
  expect([page.text().includes('请先保存'), sent('SendBatch')]).toEqual([true, []])
  await page.tap('保存')
  expect(sent('Update')).toMatchObject([
    { id: 57, outBillStatus: 0, inoutDtlUpdateList: [{ id: 1, outQty: 7, outAmount: 903 }], inoutDtlCreatList: [] },
  ])
  expect(storage.get('refreshStatus')).toBe(true)
  await page.tap('送审')
  expect(sent('SendBatch')).toMatchObject([
    { ids: [57], isBatch: false, moduleUrl: 'transferOutOfStock', checkResult: 1, checkNote: '' },
  ])
})

test('a bill that stays open over New Year is sent without a question', async () => {
  const billDate = serverTime().toISOString()
  await open('id=57', { [`${service}/GetResult`]: { ...bill, billDate } })
  onTestFinished(() => setTimeOffset(0))
  setTimeOffset(366 * 86_400_000)
  await page.tap('送审')
  expect([page.text().includes('内容已有变化'), sent('SendBatch').length]).toEqual([false, 1])
})

test('a quick transfer says after saving that it is not sent yet, and offers to send it', async () => {
  await open('id=57&type=quickAllocation')
  await page.tap('增加')
  expect(page.text()).not.toContain('还没有送审')
  await page.tap('保存')
  expect(page.text()).toContain('已保存，还没有送审')
  await page.tap('去送审', '送审')
  expect([page.stack.pages.length, sent('SendBatch')]).toMatchObject([1, [{ ids: [57] }]])
})

test("a refused save keeps the user's changes on the bill", async () => {
  await open('id=57', { [`${service}/Update`]: refused('本月已结账') })
  await page.tap('增加', '保存')
  expect(page.text()).toContain('本月已结账')
  expect(document.querySelector('input')!.value).toBe('7')
  // The bill was loaded again, because perhaps only a copy of the request was refused.
  expect(sent('GetResult')).toHaveLength(2)
})

/** The entries that a reload finds for one part of the bill's page. */
function leftOf(part: string) {
  window.dispatchEvent(new Event('pagehide'))
  const names = ['windowName', `typed:${part} ${detail}?id=57`]
  return Object.fromEntries(names.map((name) => [name, storage.get(name)]))
}

test("only what the user typed overrides a colleague's newer changes after a reload", async () => {
  const [versionOne, versionTwo] = [
    { ...bill, modifiedTime: '1' },
    { ...bill, modifiedTime: '2', modifiedBy: '王强', outStockId: 23, outStockName: '滨江店仓' },
  ]
  await open('id=57', { [`${service}/GetResult`]: versionOne })
  await page.tap('增加')
  await page.stack.open('pages/scanTest/scanTest')
  storage.set('setInventoryPageBack', { remark: '易碎' } as TransferHeader)
  await page.stack.back()
  await page.settle()
  const left = leftOf('bill')
  page.close()

  const Update = ({ fields }: { fields: Partial<TransferHeader> }) =>
    fields.modifiedTime === '2' ? { id: 57 } : refused('单据已被王强修改')
  await open('id=57', { [`${service}/GetResult`]: versionTwo, [`${service}/Update`]: Update }, { storage: left })
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('您的修改还在，请核对后再保存。\n调出仓库 中心仓 → 滨江店仓'))
  await page.tap('确定', '保存')
  expect(sent('Update')[1]).toMatchObject({
    outStockId: 23,
    remark: '易碎',
    inoutDtlUpdateList: [{ id: 1, outQty: 7 }],
  })
})

test("restoring a typed remark doesn't undo a colleague's change of the warehouse", async () => {
  const address = 'pages/inv/transferOutOfStock/transferOutOfStockMore'
  const more = (data: object, left = {}) =>
    openPage(address, {
      storage: { setInventoryPageStorage: { data, isModifiable: true, defaParams: { systemParams: {} } }, ...left },
      replies: { 'ModuleManagement/GetButtonPermission': all },
    })
  const first = await more({ ...bill, modifiedTime: '1' })
  await first.type('备注', '易碎')
  window.dispatchEvent(new Event('pagehide'))
  const name = `typed:57 ${address}`
  const left = { [name]: storage.get(name) }
  first.close()

  const now = { ...bill, modifiedTime: '2', outStockId: 23, outStockName: '滨江店仓' }
  const second = await more(now, left)
  await second.tap('继续填写', '确定')
  expect(storage.get('setInventoryPageBack')).toEqual({ remark: '易碎' })
  second.close()
})

test("a removed code is deleted with its piece, even after a reload and a colleague's change", async () => {
  const coat = {
    ...shirt,
    uniqueMgt: true,
    outQty: 2,
    outIqueBasicDto: [
      { id: 7, productUniqueCode: 'U7' },
      { id: 8, productUniqueCode: 'U8' },
    ],
  }
  const replies = {
    [`${service}/GetResult`]: { ...bill, modifiedTime: '1' },
    [`${service}/GetDtlResult`]: linesOf([coat]),
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'Sys0025', paraValue: '1' }],
    [`${service}/UniqueDtl`]: { items: coat.outIqueBasicDto, totalCount: 2 },
    [`${service}/Update`]: refused('单据已被王强修改'),
  }
  await open('id=57', replies)
  await page.tap('T1-M 的唯一码', '删除 U8')
  const left = leftOf('bill')
  page.close()
  await open('id=57', replies, { storage: left })
  page.replies[`${service}/GetResult`] = { ...bill, modifiedTime: '2', modifiedBy: '王强' }
  await page.tap('保存', '确定', '保存')
  const gone = { inoutDtlUpdateList: [{ id: 1, outQty: 1 }], inoutUniqueDeleteDtoList: [{ id: 8 }] }
  expect(sent('Update')).toMatchObject([gone, gone])
})

test.each([
  ['has audited', { ...bill, outBillStatus: 4 }, '已生效，不能修改', '已调出 中心仓 →'],
  ['has received', { ...bill, outBillStatus: 4, inBillStatus: 4 }, '已生效，不能修改', '已调入 中心仓 →'],
  ['has deleted', refused('单据不存在或已被删除'), '单据不存在或已被删除', '已被删除 DB57'],
  ['has deleted, as an empty answer says,', null, '记录不存在或已被删除', '已被删除 DB57'],
])(
  "a bill that a colleague %s meanwhile can't be saved, sent or scanned any more",
  async (_case, now, said, offered) => {
    await open('id=57', { [`${service}/Update`]: refused(said) })
    page.replies[`${service}/GetResult`] = now
    await scan([row])
    expect(page.text()).toContain(said)
    await page.stack.back()
    await page.settle()
    expect(page.text()).toContain(offered)
    const buttons = [...document.querySelectorAll('button')].map((button) => button.textContent?.trim())
    expect(buttons.filter((text) => ['保存', '送审', '扫描'].includes(text ?? ''))).toEqual([])
  },
)

test('header, lines and parameters load at the same time, and fields wait for the parameters', async () => {
  let answer: (parameters: unknown[]) => void
  await open('id=57', {
    'BasParaConfig/GetParasByCodes': () => new Promise<unknown[]>((resolve) => (answer = resolve)),
  })
  expect(['GetResult', 'GetDtlResult'].map((method) => sent(method).length)).toEqual([1, 1])
  expect(page.sent('BasParaConfig/GetParasByCodes')).toHaveLength(1)
  expect(page.text()).not.toContain('扫描')
  answer!([])
  await vi.waitFor(() => expect(page.text()).toContain('扫描'))
})

test("a store user's new bill starts from the own warehouse, and can't be saved without the other", async () => {
  const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
  await open('id=0', {}, { user: storeUser, storage: { CurrentShop } })
  expect(page.text()).toContain('人民路店仓')
  await page.tap('保存')
  // The toast disappears, but the field that the user can fill in stays marked: the organisation follows its warehouse.
  expect(page.text()).toContain('请选择调入组织')
  const fault = () => document.querySelector('.row-fault')?.textContent
  expect([fault(), sent('MoveInoutCreate')]).toEqual(['请选择调入仓库', []])
  await page.stack.open('pages/scanTest/scanTest')
  storage.set('selectResult', {
    key: 'inStock',
    data: { id: 22, stockName: '解放路店仓', stockTypeId: 1, ouId: 3, ouId_OuName: '示范零售' },
  })
  await page.stack.back()
  await vi.waitFor(() => expect(fault()).toBeUndefined())
})

test.each([
  ['has no address', { basStockAddressBasic: null }],
  ['can’t be asked for one', noConnection()],
])('a bill drops the address of the warehouse chosen before if the new one %s', async (_case, reply) => {
  const details = 'StockManagement/GetStockDetailsById'
  const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
  const address = { contactPerson: '李敏', completeAddress: '解放路 1 号' }
  await open('id=0', { [details]: { basStockAddressBasic: [address] } }, { user: storeUser, storage: { CurrentShop } })
  for (const [id, stockName] of [
    [22, '解放路店仓'],
    [23, '滨江店仓'],
  ]) {
    await page.stack.open('pages/scanTest/scanTest')
    storage.set('selectResult', { key: 'inStock', data: { id, stockName, ouId: 3, ouId_OuName: '示范零售' } })
    await page.stack.back()
    await page.settle()
    page.replies[details] = reply
  }
  await page.tap('保存')
  expect(sent('MoveInoutCreate')).toMatchObject([{ inStockId: 23, receiverName: '', completeAddress: '' }])
})

test('settings without a value use their defaults, so a store can choose where its goods go', async () => {
  const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }
  const codes = ['KC0025', 'KC0042', 'KC0072', 'Sys0084'].map((paraCode) => ({ paraCode, paraValue: '' }))
  await open('id=0', { 'BasParaConfig/GetParasByCodes': codes }, { user: storeUser, storage: { CurrentShop } })
  await page.tap('调入仓库')
  expect(storage.get('selectSetting')).toMatchObject({ key: 'inStock' })
})

test('scanned goods are saved with their codes, and only then does the scan page close', async () => {
  await open('id=57')
  const closed = vi.fn()
  const stop = events.on('fastSaveEnd', closed)
  page.replies[`${service}/Update`] = refused('库存已冻结')
  await scan([row])
  expect(closed).not.toHaveBeenCalled()
  page.replies[`${service}/Update`] = { id: 57 }
  await scan([row])
  expect(closed).toHaveBeenCalledOnce()
  expect(sent('Update').at(-1)).toMatchObject({
    inoutDtlCreatList: [{ skuId: 200, moveInoutId: 57, outQty: 8, outAmount: 1592, inQty: 0, inAmount: 0 }],
    inoutUniqueCreatList: [
      { moveInoutId: 57, skuId: 200, productUniqueCode: 'U1', outQty: 1, inQty: 0 },
      { productUniqueCode: 'U2' },
    ],
  })
  stop()
})

test.each([
  ['its own line', [], 3],
  ['its line below those that have been loaded, where its pieces come on top', [shirt], 7],
])('a chosen batch goes into %s, even if the list of batches names no line', async (_case, loaded, outQty) => {
  const lines = [
    { ...shirt, batchNo: 'B1' },
    { ...shirt, id: 2, batchNo: 'B2', outQty: 4 },
  ]
  await open('id=57', {
    [`${service}/GetDtlResult`]: ({ fields }: Sent) =>
      loaded.length && !fields.productOrSku
        ? { ...linesOf(loaded), pagedResultDtoList: { items: loaded, totalCount: 2 } }
        : linesOf(lines),
  })
  await page.stack.open('pages/scanTest/scanTest')
  const chosen = (batchNo: string, nowQty: number) => ({ skuId: 100, billId: 0, batchNo, nowQty })
  storage.set('selectBatchResult', { data: [chosen('B2', 3), chosen('B3', 1)], modifyItem: lines[0] })
  await page.stack.back()
  await vi.waitFor(() =>
    expect(sent('Update')).toMatchObject([
      {
        inoutDtlUpdateList: [{ id: 2, batchNo: 'B2', outQty }],
        inoutDtlCreatList: [{ id: 0, batchNo: 'B3', outQty: 1 }],
        inoutDtlDeleteDtoList: [1],
      },
    ]),
  )
})

test('goods can be added to an empty bill even if services answer null instead of an empty list', async () => {
  await open('id=57', { [`${service}/GetDtlResult`]: null, 'PublicManagement/SbillDateQuery': null })
  expect(page.text()).toContain('还没有明细')
  await scan([row])
  expect(sent('Update')).toMatchObject([{ inoutDtlCreatList: [{ skuId: 200, outQty: 8 }] }])
})

test('goods that are saved count as saved, though the bill then fails to load', async () => {
  const scans = 'unsavedScans:transferOutOfStock-57'
  const kept = { at: 1, rows: [row] }
  await open('id=57', { [`${service}/Update`]: { id: 57 } }, { storage: { [scans]: kept } })
  const closed = vi.fn()
  const stop = events.on('fastSaveEnd', closed)
  // A save of other changes leaves the scans for later.
  await page.tap('增加', '保存')
  expect(storage.get(scans)).toEqual(kept)
  page.replies[`${service}/GetResult`] = refused('忙')
  await scan([row])
  expect([closed.mock.calls.length, storage.get(scans)]).toEqual([1, undefined])
  await page.stack.back()
  expect(page.text()).toContain('重试')
  page.replies[`${service}/GetResult`] = bill
  await page.tap('重试')
  expect(page.text()).not.toContain('重试')
  stop()
})

test('a reloaded scan page saves nothing until the bill and the rest of its request are loaded', async () => {
  await open('id=57', {
    [`${service}/GetResult`]: noConnection(),
    'PublicManagement/SbillDateQuery': [{ skuId: 200, qty: 7 }],
    [`${service}/GetCheckSbill`]: [{ skuId: 200, reqQty: 9 }],
  })
  const question = { skuId: 200, skuCode: 'J1-30', newQty: 8 }
  expect(await events.ask('scanValidate', question)).toMatchObject({ isSuccess: false })
  await scan([row])
  expect([sent('CheckStock'), sent('MoveInoutCreate')]).toEqual([[], []])
  page.replies[`${service}/GetResult`] = { ...bill, sBillNo: 'SQ9', sBillTypeid: 11 }
  expect(await events.ask('scanValidate', question)).toMatchObject({
    failedMsg: expect.stringContaining('大于剩余申请数量'),
  })
  await scan([row])
  expect(sent('CheckStock')).toMatchObject([{ outStockId: 20 }])
})

test.each([
  ['扫描', 'pages/inv/offlineScan/offlineScan'],
  ['RFID 扫描', 'pages/inv/RFIDPopup/scanBtnRfid'],
])('a transfer prefilled from a request can be recounted by %s if the chain accepts more', async (way, counter) => {
  window.nativeShell = { model: 'DT50' }
  onTestFinished(() => void (window.nativeShell = undefined))
  await open('id=57', {
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'KC0043', paraValue: '1' }],
    [`${service}/GetResult`]: { ...bill, sBillNo: 'SQ9', sBillTypeid: 11 },
    'PublicManagement/SbillDateQuery': [{ skuId: 100, qty: 0 }],
    [`${service}/RemovalsQty`]: () => {
      page.replies[`${service}/GetDtlResult`] = { ...linesOf([{ ...shirt, outQty: 0 }]), totalDto: { outQty: 0 } }
      return null
    },
  })
  // Opens the menu of the page, since each line has one of its own.
  document.querySelector<HTMLElement>('.app-bar .btn')!.click()
  await page.tap(way, '清除并清点')
  expect(sent('RemovalsQty')).toEqual([{ id: 57 }])
  expect(page.stack.top?.route).toBe(counter)
})

const phone = { ...shirt, id: 2, skuId: 300, barcode: '6900003', uniqueMgt: true, outQty: 0 }
const cable = { ...shirt, id: 3, skuId: 400, barcode: '6900004', outQty: 0 }
const damaged = { sBillTypeid: 0, extSbillTypeid: 'inv_defectreq' }
test.each([
  ['one article was missing, and its line is gone', [shirt], true],
  ['goods with codes are still to be scanned', [shirt, phone], true],
  ['another article is still to be counted', [shirt, cable], false],
  ['a piece with a code has been counted', [shirt, { ...phone, outQty: 1 }], false],
  ['it has no source', [shirt], false, { sBillTypeid: 0 }],
  ['it was made of damaged goods', [shirt, phone], true, damaged],
  ['damaged goods are still to be counted', [shirt, cable], false, damaged],
])(
  'scanning asks whether to clear a prefilled transfer only if needed, when %s',
  async (_case, lines, isAsked, made: object = {}) => {
    await open('id=57', {
      'BasParaConfig/GetParasByCodes': ['Sys0025', 'Sys0026'].map((paraCode) => ({ paraCode, paraValue: '1' })),
      [`${service}/GetResult`]: { ...bill, sBillNo: 'SQ9', sBillTypeid: 11, ...made },
      // The second line comes with the rest of a long bill.
      [`${service}/GetDtlResult`]: ({ fields }: Sent) => ({
        pagedResultDtoList: { items: Number(fields.skipCount) ? lines.slice(1) : [shirt], totalCount: lines.length },
        totalDto: { outQty: 6 },
      }),
      'PublicManagement/SbillDateQuery': [100, 300, 400].map((skuId) => ({ skuId, qty: skuId === 100 ? 0 : 5 })),
    })
    await page.tap('扫描')
    expect(page.text().includes('清除后按实物重新清点')).toBe(isAsked)
    if (isAsked) await page.tap('保留 6 件并累加')
    expect(page.stack.top?.route).toBe('pages/inv/offlineScan/offlineScan')
  },
)

test("a long transfer without a source can be scanned even if the rest of its lines can't be loaded", async () => {
  await open('id=57', {
    [`${service}/GetDtlResult`]: ({ fields }: Sent) =>
      Number(fields.skipCount)
        ? noConnection()
        : { pagedResultDtoList: { items: [shirt], totalCount: 90 }, totalDto: { outQty: 540 } },
  })
  await page.tap('扫描')
  expect(page.stack.top?.route).toBe('pages/inv/offlineScan/offlineScan')
})

test('only the upper one of two open bills saves the scanned goods', async () => {
  await open('id=57')
  await page.stack.open(`${detail}?id=58`)
  await page.settle()
  page.replies[`${service}/GetResult`] = { ...bill, id: 58 }
  await scan([row])
  expect(sent('Update')).toHaveLength(1)
})

test.each([
  ['the user goes on', '继续保存', 8],
  ['the difference is adjusted', '自动调整差异', 5],
])('goods that exceed the stock are saved only once %s', async (_case, button, outQty) => {
  await open('id=57', { [`${service}/CheckStock`]: [short({})] })
  await scan([{ ...row, uniqueMgt: false, productUniqueCode: [] }])
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/inv/stockStorageTips/stockStorageTips'))
  expect(sent('Update')).toEqual([])
  page.find('先取出多出的商品，再调整。')
  await page.tap(button)
  await vi.waitFor(() => expect(sent('Update')).toMatchObject([{ inoutDtlCreatList: [{ skuId: 200, outQty }] }]))
  expect(page.stack.top?.route).toBe(detail)
})

test('goods entered by hand survive a refusal, also when their page has closed', async () => {
  await open('id=57', { [`${service}/CheckStock`]: [short({})], [`${service}/Update`]: refused('本月已结账') })
  await page.stack.open('pages/scanTest/scanTest')
  events.emit('specSave', { add: [{ ...row, id: 0 }], modify: [], delete: [] } as unknown as AddGoodsAnswer)
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/inv/stockStorageTips/stockStorageTips'))
  await page.tap('继续保存')
  await vi.waitFor(() => expect(page.text()).toContain('刚才录入的商品没有保存'))
  page.replies[`${service}/Update`] = { id: 57 }
  await page.tap('重试')
  expect(sent('Update').map(({ inoutDtlCreatList }) => inoutDtlCreatList)).toMatchObject([
    [{ skuId: 200 }],
    [{ skuId: 200 }],
  ])
  expect(page.text()).not.toContain('刚才录入的商品没有保存')
})

test('nothing is saved if the user leaves the shortage page, or if the stock check fails', async () => {
  await open('id=57', { [`${service}/CheckStock`]: [short({ id: 1, skuId: 100 })] })
  await page.tap('增加', '保存')
  await page.stack.back()
  await page.settle()
  page.replies[`${service}/CheckStock`] = refused('检查失败', 500)
  await page.tap('保存')
  expect(sent('Update')).toEqual([])
})

test("an answer left from before a reload isn't used when the user leaves the shortage page", async () => {
  await open('id=57', { [`${service}/CheckStock`]: [short({})] })
  await page.stack.open('pages/scanTest/scanTest')
  storage.set('stockStorageTipsResult', { operateType: 'continue' })
  events.emit('fastSave', [row])
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/inv/stockStorageTips/stockStorageTips'))
  await page.stack.back(2)
  await page.settle()
  expect([page.stack.top?.route, sent('Update')]).toEqual([detail, []])
})

test('an audit asks for a comment, and fills the receipt unless the chain counts it by hand', async () => {
  await open('id=57', { [`${service}/GetResult`]: { ...bill, outBillStatus: 1 } })
  await page.tap('审核', '同意，请尽快办理', '确定')
  expect(sent('AuditBatch')).toMatchObject([{ ids: [57], checkResult: 1, checkNote: '同意，请尽快办理' }])
  expect(page.sent('InvMoveInManagement/OutToInTransfer')).toEqual([{ MoveId: '57' }])
  page.close()
  await open('id=57', {
    [`${service}/GetResult`]: { ...bill, outBillStatus: 1 },
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'KC0011', paraValue: '3' }],
  })
  await page.tap('审核', '确定')
  expect(page.sent('InvMoveInManagement/OutToInTransfer')).toEqual([])
})

test.each([
  ['同意，请尽快办理', 0],
  ['不同意，退回修改', 1],
])('a reviewer who answers “%s” is asked first if the bill has changed, unless it goes back', async (word, audits) => {
  await open('id=57', { [`${service}/GetResult`]: { ...bill, outBillStatus: 1 } })
  page.replies[`${service}/GetDtlResult`] = linesOf([{ ...shirt, outQty: 60 }])
  await page.tap('审核', word, '确定')
  expect([page.text().includes('纯棉上衣 6 → 60'), sent('AuditBatch').length]).toEqual([!audits, audits])
})

test('an audit comment that was typed before a reload is still there afterwards', async () => {
  const replies = { [`${service}/GetResult`]: { ...bill, outBillStatus: 1 } }
  await open('id=57', replies)
  await page.tap('审核', '不同意，退回修改')
  await page.type('审核意见', '少两件')
  const left = leftOf('review')
  page.close()
  await open('id=57', replies, { storage: left })
  await page.tap('审核', '确定')
  expect(sent('AuditBatch')).toMatchObject([{ checkResult: 0, checkNote: '少两件' }])
})

const colleague = { createrId: 999, createdBy: '王强' }
test.each([
  ['one’s own', {}, true, '已收回，改好后请再送审'],
  ['a colleague’s, by who may approve it', colleague, true, '已退回，请告诉王强原因'],
  ['that of somebody without a name', { ...colleague, createdBy: '' }, true, '已退回，请告诉制单人原因'],
  ['a colleague’s, by who may change it', colleague, false, '已收回，改好后请再送审'],
  ['a colleague’s, by who may not', colleague, false, '已退回，请告诉王强原因', '1'],
  ['nobody’s', { createrId: undefined }, true, '已收回，改好后请再送审'],
])('a bill that was taken back says what comes next: %s', async (_case, maker, Audit, told, Sys0084 = '0') => {
  await open('id=57', {
    [`${service}/GetResult`]: { ...bill, ...maker, outBillStatus: 1 },
    'ModuleManagement/GetButtonPermission': { ...all, Audit, AntiSend: true },
    'BasParaConfig/GetParasByCodes': [{ paraCode: 'Sys0084', paraValue: Sys0084 }],
    [`${service}/AntiSendBatch`]: refused('单据正在审核'),
  })
  await page.tap('反送审')
  expect(shownToast.now?.text).toBe('单据正在审核')
  Object.assign(page.replies, {
    [`${service}/AntiSendBatch`]: [{ status: 0 }],
    [`${service}/GetResult`]: { ...bill, ...maker, outBillStatus: 0 },
  })
  await page.tap('反送审')
  expect(shownToast.now?.text).toBe(told)
})

test('an approval that has moved stock is undone only once its user has agreed', async () => {
  await open('id=57', {
    [`${service}/GetResult`]: { ...bill, outBillStatus: 4 },
    'ModuleManagement/GetButtonPermission': { ...all, AntiAudit: true },
    [`${service}/AntiAuditBatch`]: [{ status: 0 }],
  })
  await page.tap('反审核', '取消')
  expect(sent('AntiAuditBatch')).toEqual([])
  await page.tap('反审核')
  document.querySelector<HTMLElement>('.dialog-mask .main')!.click()
  await vi.waitFor(() => expect(sent('AntiAuditBatch')).toHaveLength(1))
})

test('a user who may only create bills can save a new one, but not an existing one', async () => {
  const rights = { 'ModuleManagement/GetButtonPermission': { Create: true } }
  await open('id=0', rights)
  page.find('保存')
  page.close()
  await open('id=57', rights)
  expect(page.text()).not.toContain('保存')
})

test('a quick reply replaces another quick reply, but not an audit comment that was typed', async () => {
  const replies = { [`${service}/GetResult`]: { ...bill, outBillStatus: 1 } }
  await open('id=57', replies)
  await page.tap('审核', '同意，请尽快办理', '不同意，退回修改', '确定')
  expect(sent('AuditBatch')).toMatchObject([{ checkResult: 0, checkNote: '不同意，退回修改' }])
  page.close()
  await open('id=57', replies)
  await page.tap('审核')
  const confirms = () => document.querySelector('.sheet .btn.main')?.textContent
  expect(confirms()).toBe('确定')
  await page.type('审核意见', '尺码不对')
  expect(confirms()).toBe('确定（同意）')
  await page.tap('不同意，退回修改', '确定（退回修改）')
  expect(sent('AuditBatch')).toMatchObject([{ checkResult: 0, checkNote: '尺码不对' }])
})

test("a bill isn't sent with prohibited goods, and loses lines of 0 pieces if the user agrees", async () => {
  await open('id=57', { 'PublicManagement/ProhibitProdictCheck': [{ barcode: '6900001', productCode: 'T1' }] })
  await page.tap('送审')
  expect(page.text()).toContain('以下商品是禁售商品，不允许送审')
  await page.stack.back()
  page.replies['PublicManagement/ProhibitProdictCheck'] = []
  page.replies['PublicManagement/CheckBillDetailZeroQty'] = {
    isAllZero: false,
    idList: [4],
    barcodes: ['6900001', '6900004'],
  }
  await page.tap('送审')
  // The second line is still to be loaded.
  expect(page.text()).toContain('删除数量为0的条码？\n纯棉上衣、6900004')
  await page.tap('继续送审')
  expect(sent('Update')).toMatchObject([{ inoutDtlDeleteDtoList: [4] }])
  expect(sent('SendBatch')).toHaveLength(1)
})

test('lines of 0 pieces are asked about even if the rest of the lines fails to load', async () => {
  await open('id=57', {
    [`${service}/GetDtlResult`]: ({ fields }: Sent) =>
      Number(fields.skipCount)
        ? noConnection()
        : { ...linesOf([shirt]), pagedResultDtoList: { items: [shirt], totalCount: 2 } },
    'PublicManagement/CheckBillDetailZeroQty': { idList: [4], barcodes: ['6900004'] },
  })
  await page.tap('送审')
  expect(page.text()).toContain('删除数量为0的条码？\n6900004')
})

test('a transfer that a colleague has emptied is not sent, and is shown as empty', async () => {
  await open('id=57', { 'PublicManagement/CheckBillDetailZeroQty': { isAllZero: true, idList: [1], barcodes: [] } })
  page.replies[`${service}/GetDtlResult`] = { ...linesOf([{ ...shirt, outQty: 0 }]), totalDto: { outQty: 0 } }
  await page.tap('送审')
  expect(page.text()).toContain('整单商品数量为0，不允许送审')
  expect(document.querySelector('input')!.value).toBe('0')
})

test.each([1, 0])(
  'a bill that was adjusted to %i pieces for the user is sent without another question',
  async (invQty) => {
    await open('id=57', { [`${service}/CheckStock`]: [{ ...shirt, invQty, differenceQty: 6 - invQty }] })
    await page.tap('送审')
    await vi.waitFor(() => page.find('自动调整差异'))
    const others = { ...shirt, id: 3, skuId: 101, outQty: 0 }
    Object.assign(page.replies, {
      [`${service}/CheckStock`]: [],
      [`${service}/GetDtlResult`]: {
        ...linesOf(invQty ? [{ ...shirt, outQty: invQty }] : [others]),
        totalDto: { outQty: invQty },
      },
    })
    await page.tap('自动调整差异')
    await vi.waitFor(() => expect(sent('Update')).toHaveLength(1))
    await page.settle()
    await page.tap('送审')
    expect(page.text()).not.toContain('内容已有变化')
    expect(sent('SendBatch')).toHaveLength(1)
  },
)

test('a user who may not change a bill may send it with a shortage, but not adjust it', async () => {
  const replies = {
    [`${service}/CheckStock`]: [short({})],
    'ModuleManagement/GetButtonPermission': { ...all, Update: false },
  }
  await open('id=57', replies)
  await page.tap('送审')
  await vi.waitFor(() => page.find('继续送审'))
  expect(page.text()).not.toContain('自动调整差异')
})

test('the quantities of its request replace those of a transfer only after a question that names them', async () => {
  await open('id=57', { [`${service}/GetResult`]: { ...bill, sBillNo: 'DS5' }, [`${service}/UpdateQtyByReq`]: true })
  // Each line has a button of this name, too.
  ;[...document.querySelectorAll('button')].find((button) => button.textContent === '更多')!.click()
  await page.tap('获取来源单数量')
  expect(page.text()).toContain('已有的 6 件会被替换')
  expect(sent('UpdateQtyByReq')).toEqual([])
  await page.tap('确定')
  expect(sent('UpdateQtyByReq')).toEqual([{ id: 57 }])
})

test('entered fields stay when the parameters are loaded again', async () => {
  await open('id=57')
  page.replies['BasParaConfig/GetParasByCodes'] = noConnection()
  await page.stack.open('pages/scanTest/scanTest')
  storage.set('selectResult', {
    key: 'outStock',
    data: { id: 24, stockName: '华东仓', stockTypeId: 1, ouId: 5, ouId_OuName: '华东' },
  })
  await page.stack.back()
  await page.settle()
  page.replies['BasParaConfig/GetParasByCodes'] = []
  await page.tap('重试')
  expect(page.text()).not.toContain('重试')
  expect(document.body.textContent).toContain('华东仓')
})

/** Opens the page with the rest of the header, as the bill does. */
async function openMore() {
  const data = { ...bill, hasDtl: false, outdate: '2026-12-23T08:00:00Z' } as TransferHeader
  storage.set('setInventoryPageStorage', { data, isModifiable: true, defaParams: { systemParams: {} } })
  await page.stack.open('pages/inv/transferOutOfStock/transferOutOfStockMore')
  await page.settle()
}

test('a chosen warehouse can be confirmed only after the fields that depend on it are loaded', async () => {
  let answer: (moveType: number) => void
  await open('id=57', { [`${service}/GetMoveType`]: () => new Promise<number>((resolve) => (answer = resolve)) })
  await openMore()
  storage.set('selectResult', {
    key: 'outStock',
    data: { id: 24, stockName: '华东仓', ouId: 3, ouId_OuName: '示范零售' },
  })
  await page.stack.open('pages/scanTest/scanTest')
  await page.stack.back()
  await page.settle()
  expect(document.querySelector('.loading-mask')).toBeTruthy()
  answer!(2)
  await page.settle()
  expect(document.querySelector('.loading-mask')).toBeNull()
  await page.tap('确定')
  expect(document.body.textContent).toContain('华东仓')
})

test('the transfer date can be changed, but not cleared', async () => {
  await open('id=57')
  await openMore()
  await page.tap('调出日期')
  await vi.waitFor(() => page.find('上一年'))
  expect(page.text()).not.toContain('清除')
  await page.tap('24', '确定', '保存')
  expect(sent('Update')).toMatchObject([{ outdate: new Date(2026, 11, 24).toISOString() }])
})

test('a user without rights can do nothing with a bill, even if its address grants them', async () => {
  await open(`id=57&buttonPermission=${encodeURIComponent(JSON.stringify(all))}`, {
    'ModuleManagement/GetButtonPermission': {},
  })
  expect([...document.querySelectorAll('.page-foot button, .stepper')]).toEqual([])
  expect(page.text()).not.toContain('手工添加')
})

test('a returned bill says why, and a bill that only a colleague may change names that colleague', async () => {
  const steps = [
    { userName: '张文', checkResult: '创建' },
    { userName: '李敏', checkResult: '退审：尺码不对' },
  ]
  await open('id=57', { [`${service}/GetResult`]: { ...bill, outBillStatus: 3 }, 'AuditLog/GetAuditFlowLog': steps })
  page.find('李敏 退审：尺码不对')
  page.close()
  await open('id=57', { [`${service}/GetResult`]: { ...bill, createrId: 999, createdBy: '王强' } })
  page.find('此单由 王强 处理，只有经手人可以修改')
  // Pieces that 王强 is scanning at this moment would be missing from the bill.
  expect(page.find('送审').classList).not.toContain('main')
})
