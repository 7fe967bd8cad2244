import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ScanRow } from '@/bills/questions'
import { device, events } from '@/platform'
import { noConnection, officeUser, openPage, refused, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import type { ReturnHeader, ReturnLine } from './damagedReturn'

vi.mock('@/platform/pictures', () => ({ shrinkPicture: async (photo: Blob) => photo }))

const service = 'InvDefectreqManagement'
const folder = 'pages/inv/disabilityReturnApplication'
const CurrentShop = { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' }

const bill: ReturnHeader = {
  id: 7,
  billCode: 'CF7',
  status: 0,
  billStatus: 0,
  createrId: officeUser.userId,
  hasDtl: true,
  ouId: 3,
  ouName: '示范零售',
  stockId: 21,
  stockName: '人民路店仓',
  remark: '',
}
const line = (id: number, fields: object = {}): Partial<ReturnLine> => ({
  id,
  skuId: id,
  skuCode: `S${id}`,
  barcode: `69${id}`,
  productId: id,
  productCode: `P${id}`,
  productName: `上衣${id}`,
  qty: 1,
  reason: '',
  picturePaths: [],
  ...fields,
})
const linesOf = (lines: object[]) => ({
  pagedResultDtoList: { items: lines, totalCount: lines.length },
  totalDto: { qty: lines.length },
})

const usual: Replies = {
  'ModuleManagement/GetButtonPermission': {
    Create: true,
    Update: true,
    Send: true,
    Audit: true,
    Delete: true,
    Circulation: true,
  },
  'BasParaConfig/GetParasByCodes': [],
  'PublicManagement/GetSysSD0086': true,
  'ReturnReason/GetReturnReasonDtlList': [{ reasonName: '破损' }, { reasonName: '污渍' }],
  [`${service}/GetInvDefectReq`]: bill,
  [`${service}/GetInvDefectReqDetail`]: linesOf([line(1)]),
  [`${service}/CheckStock`]: [],
  [`${service}/Create`]: { id: 7 },
  [`${service}/Update`]: { id: 7 },
  [`${service}/Audit`]: true,
}

let page: Awaited<ReturnType<typeof openPage>>
const open = async (address: string, replies: Replies = {}, options: Parameters<typeof openPage>[1] = {}) =>
  (page = await openPage(`${folder}/disabilityReturnApplication${address}`, {
    ...options,
    replies: { ...usual, ...replies },
  }))
const sent = (method: string) => page.sent(`${service}/${method}`)
beforeEach(() => void (device.isPad = false))
afterEach(() => page.close())

test("a shop's return begins with its own warehouse, and each scanned piece gets its own line", async () => {
  await open('Detail?id=0', {}, { user: storeUser, storage: { CurrentShop } })
  await page.tap('仓库')
  expect(storage.get('selectSetting')).toBeUndefined()
  await page.tap('扫描')
  expect(sent('Create')).toMatchObject([{ ouId: 3, stockId: 21, status: '', dtlCreateDtoList: [] }])
  const row = {
    skuId: 5,
    skuCode: 'S5',
    barcode: '695',
    productId: 2,
    productCode: 'P2',
    productName: '长裤',
    qty: 1,
    retailPrice: 199,
  }
  events.emit('fastSave', [row, row])
  await vi.waitFor(() =>
    expect(sent('Update')).toMatchObject([
      { dtlCreateDtoList: Array(2).fill({ id: 0, defectreqId: 7, skuId: 5, productId: 2, reason: '' }) },
    ]),
  )
})

test.each([7, '7'])(
  'a return can be edited when the service answers %j, and names neither its maker nor a sum',
  async (id) => {
    await open(
      'Detail?id=0',
      {
        [`${service}/Create`]: id,
        [`${service}/Update`]: null,
        [`${service}/GetInvDefectReq`]: { ...bill, createrId: undefined },
        [`${service}/GetInvDefectReqDetail`]: {
          pagedResultDtoList: { items: [line(1), line(2, { qty: '2' })], totalCount: 2 },
        },
      },
      { user: storeUser, storage: { CurrentShop } },
    )
    await page.tap('保存')
    expect(page.text()).toContain('明细 3')
    await page.tap('返残原因 691', '污渍', '保存')
    expect(sent('Update')).toMatchObject([{ id: 7, dtlUpdateDtoList: [{ id: 1, reason: '污渍' }] }])
    expect(page.text()).not.toContain('没有收到保存结果')
  },
)

test('a new return that was answered with nothing is looked for before it is saved again', async () => {
  const recent = { items: [{ ...bill, createdTime: new Date().toISOString(), qty: 0 }], totalCount: 1 }
  await open(
    'Detail?id=0',
    { [`${service}/Create`]: null, [`${service}/QueryData`]: recent },
    {
      user: storeUser,
      storage: { CurrentShop },
    },
  )
  await page.tap('保存')
  await page.tap('保存')
  await vi.waitFor(() => page.find('都不是，重新保存'))
  expect(sent('Create')).toHaveLength(1)
})

test('pieces whose saving was refused are offered again until the return has them', async () => {
  const scans = 'unsavedScans:disabilityReturnApplication-7'
  await open('Detail?id=7', {}, { storage: { [scans]: { at: 1, rows: [line(5) as ScanRow] } } })
  await page.tap('扫描')
  await vi.waitFor(() => expect(page.text()).toContain('当前单据有未保存的数据，是否带出？'))
  // Going back discards nothing.
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
  await vi.waitFor(() => page.find('确定（1 件）'))
  await page.tap('确定（1 件）')
  await vi.waitFor(() => expect(sent('Update')).toMatchObject([{ dtlCreateDtoList: [{ skuId: 5 }] }]))
  await vi.waitFor(() => expect(storage.get(scans)).toBeUndefined())
})

test("scanned pieces that were saved although the answer got lost aren't offered again", async () => {
  const scanned = line(5)
  await open('Detail?id=7', { [`${service}/Update`]: noConnection() })
  page.replies[`${service}/GetInvDefectReqDetail`] = linesOf([line(1), { ...scanned, id: 2 }, { ...scanned, id: 3 }])
  const closed = vi.fn()
  const stop = events.on('fastSaveEnd', closed)
  events.emit('fastSave', [scanned, scanned] as never)
  await vi.waitFor(() => page.find('上衣5：之前 0，现在 2，刚才录入 2'))
  await page.tap('已经保存')
  await vi.waitFor(() => expect(closed).toHaveBeenCalledOnce())
  stop()
})

test.each([
  ['reasons', 'ReturnReason/GetReturnReasonDtlList', () => open('Detail?id=7'), ['返残原因 691']],
  ['warehouses', `${service}/GetParaBySD0085`, () => openReturns([]), ['勾选', '流转（1）']],
])('nothing else can be tapped while the %s are loading', async (_case, list, start, taps) => {
  let answer = (_rows: object[]) => {}
  await start()
  page.replies[list] = () => new Promise<object[]>((resolve) => (answer = resolve))
  await page.tap(...taps)
  await vi.waitFor(() => expect(page.sent(list)).toHaveLength(1))
  expect(document.querySelector('.loading-mask')).toBeTruthy()
  answer([])
  await vi.waitFor(() => expect(document.querySelector('.loading-mask')).toBeNull())
})

test("a shop that may not take part in its organisation's bills can't create a return", async () => {
  await open(
    'Detail?id=0',
    { 'PublicManagement/GetSysSD0086': refused('店铺已停用') },
    { user: storeUser, storage: { CurrentShop } },
  )
  await page.tap('保存')
  expect(page.text()).toContain('店铺已停用')
  expect(sent('Create')).toEqual([])
})

test('a changed reason is saved before more goods are added to the return', async () => {
  await open('Detail?id=7')
  await page.tap('返残原因 691', '污渍', '手工添加')
  expect(sent('Update')).toMatchObject([{ dtlUpdateDtoList: [{ id: 1, reason: '污渍' }] }])
  expect(page.stack.top?.route).toBe('pages/inv/addDtl/addDtl')
})

test("a return without goods can't be sent, and an audit checks the stock and asks for no comment", async () => {
  await open('Detail?id=7', { [`${service}/GetInvDefectReq`]: { ...bill, hasDtl: false } })
  await page.tap('送审')
  expect(page.text()).toContain('请先添加明细!')
  expect(sent('CheckStock')).toEqual([])
  page.close()
  await open('Detail?id=7', { [`${service}/GetInvDefectReq`]: { ...bill, status: 1 } })
  await page.tap('审核')
  expect(sent('CheckStock')).toHaveLength(1)
  expect(sent('Audit')).toMatchObject([{ ids: [7], checkResult: 1 }])
})

async function choosePhotos(...names: string[]) {
  const input = document.querySelector<HTMLInputElement>('input[type=file][multiple]')!
  Object.defineProperty(input, 'files', { value: names.map((name) => new File([name], name)), configurable: true })
  input.dispatchEvent(new Event('change'))
  for (let round = 0; round < 5; round++) await page.settle()
}

test('a photo that fails to upload can be retried, and the others are saved with their line', async () => {
  const lines = Array.from({ length: 60 }, (_, index) => line(index + 1))
  const stored: string[] = []
  let broken = true
  await open('Detail?id=7', {
    [`${service}/GetInvDefectReqDetail`]: ({ fields }: { fields: { skipCount: string } }) => ({
      ...linesOf([]),
      pagedResultDtoList: {
        items: lines.slice(Number(fields.skipCount), Number(fields.skipCount) + 50),
        totalCount: 60,
      },
    }),
    'ImageUpload/UploadImage': async ({ body }: { body: FormData }) => {
      const name = await (body.get('file') as File).text()
      return name === 'b' && broken ? refused('图片服务忙') : [{ isSuccess: true, imagePath: `/${name}.jpg` }]
    },
    [`${service}/SaveDefectReqImg`]: ({ fields }: { fields: { imgPaths: string[] } }) => {
      stored.push(...fields.imgPaths)
      lines[54].picturePaths = [...stored]
    },
  })
  await page.scroll()
  await page.tap('照片 6955')
  await choosePhotos('a', 'b', 'c', 'd')
  expect(page.text()).toContain('第2张图片上传失败!图片服务忙')
  expect(sent('SaveDefectReqImg')).toEqual([
    { imgPaths: ['https://pictures.test/a.jpg', 'https://pictures.test/c.jpg'], defectReqDtlId: 55 },
  ])
  expect(document.querySelectorAll('.photos li')).toHaveLength(3)
  expect(document.querySelector('input[type=file]')).toBeNull()

  await page.tap('送审')
  expect(page.text()).toContain('还有照片没有上传')

  broken = false
  await page.tap('重试')
  for (let round = 0; round < 5; round++) await page.settle()
  expect(stored).toHaveLength(3)
  expect([...document.querySelectorAll<HTMLImageElement>('.photos img')].map((image) => image.src.slice(-5))).toEqual([
    'a.jpg',
    'c.jpg',
    'b.jpg',
  ])
})

test('a line takes three photos and says so, and deleting two of them in a row leaves the third', async () => {
  const answers: (() => void)[] = []
  await open('Detail?id=7', {
    [`${service}/GetInvDefectReqDetail`]: linesOf([
      line(1, { picturePaths: ['a', 'b', 'c'].map((name) => `https://pictures.test/${name}.jpg`) }),
    ]),
    [`${service}/DeleteDefectReqImg`]: () => new Promise<void>((resolve) => answers.push(resolve)),
  })
  await page.tap('照片 691')
  expect(page.text()).toContain('每条明细最多3张照片')
  const deletions = [...document.querySelectorAll<HTMLElement>('.photos .text')]
  for (const [at, button] of deletions.slice(0, 2).entries()) {
    button.click()
    await page.settle()
    // Dialogs of earlier tests may still be open below.
    ;[...document.querySelectorAll<HTMLElement>('.dialog .main')].pop()!.click()
    await vi.waitFor(() => expect(answers).toHaveLength(at + 1))
  }
  for (const answer of answers) answer()
  for (let round = 0; round < 5; round++) await page.settle()
  expect([...document.querySelectorAll<HTMLImageElement>('.photos img')].map((image) => image.src)).toEqual([
    'https://pictures.test/c.jpg',
  ])
})

const listed = [
  { ...bill, status: 4 },
  { ...bill, id: 8, status: 1 },
]
const openReturns = (circulation: unknown, items: object[] = listed) =>
  open(
    'List',
    {
      [`${service}/QueryData`]: { items, totalCount: items.length },
      [`${service}/GetParaBySD0085`]: [{ stockId: 25, stockCode: 'CK25' }],
      [`${service}/Circulation`]: circulation,
      'StockManagement/GetAllForSelect': { items: [{ id: 25, stockCode: 'CK25', stockName: '残次仓' }], totalCount: 1 },
    },
    { user: storeUser, storage: { CurrentShop } },
  )

test("ticked returns become transfers to the warehouse that takes the shop's damaged goods", async () => {
  await openReturns([{ billCode: 'CF7', result: '流转成功' }])
  expect(sent('QueryData')).toMatchObject([{ StockIds: [21] }])
  await page.tap('流转')
  expect(page.text()).toContain('请先勾选要流转的单据!')
  // Bills that are not effective yet can't be ticked.
  expect(document.querySelectorAll('[type=checkbox]')).toHaveLength(1)
  const [, name] = page.find('勾选').getAttribute('aria-labelledby')!.split(' ')
  expect(document.getElementById(name)?.textContent).toContain('CF7')
  await page.tap('勾选', '流转（1）', '生成')
  await vi.waitFor(() => expect(page.text()).toContain('流转成功'))
  expect(page.sent('StockManagement/GetAllForSelect')).toMatchObject([
    { SearchKey: 'CK25', OuIdList: [3], propertyIdGroup: [] },
  ])
  expect(sent('Circulation')).toEqual([{ ids: [7], stockId: 25, isBatch: true, isAsync: false, isAppSource: true }])
})

test.each([
  ['未送审', 0],
  ['已生效', 1],
  ['全部', 1],
])('when rows come without their state, the tab %s offers %i of them for circulation', async (tab, boxes) => {
  await openReturns([], [{ ...bill, status: null }])
  await page.tap(tab)
  await page.settle()
  expect(document.querySelectorAll('[type=checkbox]')).toHaveLength(boxes)
})

test('a warehouse that is chosen after a reload circulates nothing, because no return is ticked', async () => {
  await openReturns([])
  await page.stack.open('pages/inv/longConnect/longConnect')
  storage.set('selectResult', { key: 'returnStock', data: { id: 25 } })
  await page.stack.back()
  await page.settle()
  expect(page.text()).toContain('请先勾选要流转的单据!')
  expect(sent('Circulation')).toEqual([])
})

test("returns whose circulation got no answer aren't circulated again by a second tap", async () => {
  await openReturns(noConnection())
  await page.tap('勾选', '流转（1）', '生成')
  await vi.waitFor(() => expect(page.text()).toContain('单据可能已经流转'))
  expect(sent('QueryData')).toHaveLength(2)
  await page.tap('确定', '流转')
  expect(page.text()).toContain('请先勾选要流转的单据!')
})
