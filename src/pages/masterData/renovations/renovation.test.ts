import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import type { ChainRight } from '@/chain'
import { device } from '@/platform'
import { noConnection, openPage, plain, type Replies } from '#test/openPage'
import { renovationFaults } from './checks'
import { positionsOf, type Renovation } from './renovation'
import { stages, type StageName } from './stages'
// Imported here, outside the first test's time limit.
import './DocumentPage.vue'
import './RenovationList.vue'

const yes = (data: unknown = null) => plain({ code: 200, message: '', data })
const photo = (fileName: string, attachmentType = 1) => ({
  fileName,
  fileUrl: `p/${fileName}`,
  attachmentType,
  remark: '',
})
const header = {
  id: 7,
  billCode: 'ZX7',
  status: 0,
  ouId: 3,
  ouName: '示范零售',
  shopId: 11,
  shopName: '人民路店',
  billType: 1,
  adAreaId: 330102,
  adAreaName: '浙江省杭州市上城区',
  shopAddress: '人民路 8 号',
  shopArea: 120,
  renovationCauseName: '新店开业',
  manager: '李敏',
  phone: '',
  mobile: '',
  remark: '',
}
const application = yes({
  basShopRenovationReport: header,
  positions: [],
  basPreShopAttachments: [photo('__,__a.jpg')],
})
const all = { Create: true, Update: true, Delete: true, Send: true, Audit: true, AntiAudit: true, JoinQuery: true }
const replies: Replies = {
  'ModuleManagement/GetButtonPermission': all,
  'PictureSpace/GetFilesOfPictureSpace': { items: [] },
  'DataDictionary/GetDictItem': [{ itemName: '新店开业', itemValue: 1 }],
  'getRenovationReportDetail/7': application,
  'modifyRenovationReport/7': yes({ id: 7 }),
  'aud/send': yes({ isError: false }),
  'getPlanIdByReportId/7': yes(0),
  'renovation/queryRenovationReport': yes({ data: [] }),
  'renovation/addRenovationReport': yes({ id: 7 }),
}
const folder = 'pages/BasicData/BasicMoudle/goodsData/shopDecoration'
let page: Awaited<ReturnType<typeof openPage>>
const open = async (address: string, more: Replies = {}) =>
  (page = await openPage(`${folder}/${address}`, { replies: { ...replies, ...more } }))
beforeEach(() => {
  settings.chainGateway = 'https://chain.test'
  device.isPad = false
})
afterEach(() => page?.close())

test.each([
  [
    '1:整店,3:橱窗',
    [
      [1, '整店'],
      [3, '橱窗'],
    ],
  ],
  ['3:1楼橱窗, 朝南:2米', [[3, '1楼橱窗, 朝南:2米']]],
  [undefined, []],
])('the text %s is read as the right positions of a renovation', (text, positions) => {
  expect(positionsOf(text).map(({ itemValue, itemName }) => [itemValue, itemName])).toEqual(positions)
})

const wall = photo('acceptance__,__b.jpg', 2)
const front = photo('acceptance__,__a.jpg')
test.each<[StageName, 'save' | 'send', Partial<Renovation>, string, more?: object]>([
  ['apply', 'save', { adAreaId: '' }, '无更新权限', { lacks: () => '无更新权限' }],
  ['plan', 'save', {}, '', { lacks: (right: ChainRight) => (right === 'Update' ? '无更新权限' : undefined) }],
  ['apply', 'save', { billType: 1, adAreaId: '' }, '请填写行政地区'],
  ['apply', 'save', { billType: 2, adAreaId: '', renovationPositionName: '橱窗' }, '请上传装修前店铺照片'],
  ['apply', 'send', { billType: 1, adAreaId: '', attachments: [photo('a')] }, ''],
  ['apply', 'send', {}, '请先保存再送审', { isUnsaved: true }],
  ['acceptance', 'save', {}, ''],
  ['acceptance', 'send', { attachments: [photo('construction__,__a.jpg')] }, '请上传外面立招牌图片'],
  ['acceptance', 'send', { attachments: [photo('construction__,__acceptance__,.jpg')] }, '请上传外面立招牌图片'],
  ['acceptance', 'send', { attachments: [front], billType: 1 }, '请上传店内收银台背景墙图片'],
  ['acceptance', 'send', { attachments: [front], billType: 1, renovationPosition: '2:外立面招牌,3:1楼橱窗' }, ''],
  [
    'acceptance',
    'send',
    { attachments: [front], billType: 2, renovationPosition: '1:整店' },
    '请上传店内收银台背景墙图片',
  ],
  ['acceptance', 'send', { attachments: [front, wall], renovationPosition: '1:整店' }, ''],
])('at stage "%s", an attempt to %s reports the first fault of %j, if any', (stage, purpose, record, first, more) => {
  const whole = {
    id: 7,
    billType: 2,
    adAreaId: 1,
    renovationPositionName: '',
    renovationPosition: '',
    attachments: [],
    ...record,
  } as unknown as Renovation
  const t = (_key: string, text: string, ...values: unknown[]) => text.replace('{0}', String(values[0]))
  const [fault] = renovationFaults(whole, t, {
    stage,
    purpose,
    isNew: true,
    isUnsaved: false,
    lacks: () => undefined,
    rows: [],
    ...more,
  })
  expect(fault?.text ?? '').toBe(first)
})

test('a document is saved with all that its page shows, and only then sent for review', async () => {
  await open('apply/editApply?id=7')
  await page.type('店铺地址', '人民路 9 号')
  await page.type('店铺面积', '130.5')
  await page.tap('送审')
  await vi.waitFor(() => expect(page.sent('aud/send')).toHaveLength(1))
  const [put] = page.requests.filter(({ method }) => method === 'PUT')
  expect(put.headers.Router).toBe('ShopDecorateApplyForm')
  expect(put.body).toEqual({
    id: 7,
    ouId: 3,
    ouName: '示范零售',
    shopId: 11,
    shopName: '人民路店',
    billType: 1,
    billTypeName: '新装',
    renovationCause: 1,
    renovationCauseName: '新店开业',
    renovationPositionName: '',
    positions: [],
    adAreaId: 330102,
    adAreaName: '浙江省杭州市上城区',
    shopAddress: '人民路 9 号',
    shopArea: 130.5,
    manager: '李敏',
    phone: '',
    mobile: '',
    remark: '',
    attachments: [photo('__,__a.jpg')],
    ShopDecorateApplyFormAddHeader: true,
  })
  expect(page.sent('aud/send')).toEqual([{ billCode: 7, ShopDecorateApplyFormAddHeader: true }])
  expect(page.text()).toContain('送审成功')
})

test.each([
  ['a refusal', yes({ isError: true, message: '单据已被送审' }), '单据已被送审'],
  ['a broken gateway', plain('', 500), '服务器内部错误'],
])('%s isn’t reported as a success, and the document stays open', async (_name, reply, words) => {
  await open('apply/editApply?id=7', { 'aud/send': reply })
  await page.tap('送审')
  await vi.waitFor(() => expect(page.text()).toContain(words))
  expect(page.text()).not.toContain('送审成功')
  expect(page.stack.top?.route).toBe(`${folder}/apply/editApply`)
})

test('an approval is lost only through a change that the user confirms after reading of it', async () => {
  const inStatus = (status: number) =>
    yes({ basShopRenovationReport: { ...header, status }, positions: [], basPreShopAttachments: [photo('__,__a.jpg')] })
  const puts = () => page.requests.filter(({ method }) => method === 'PUT').length
  await open('apply/editApply?id=7')
  await page.type('店铺地址', '人民路 9 号')
  page.replies['getRenovationReportDetail/7'] = inStatus(4)
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('单据现在是“已生效”，您的修改没有保存'))
  await page.tap('保存')
  expect([page.text().includes('修改后要重新送审'), puts()]).toEqual([true, 0])
  await page.tap('确定')
  await vi.waitFor(() => expect(puts()).toBe(1))
  page.close()
  await open('apply/editApply?id=7', { 'getRenovationReportDetail/7': inStatus(4) })
  await page.tap('保存', '送审')
  expect([page.text().includes('没有修改'), puts()]).toEqual([true, 0])
})

test('typed text stays visible if a colleague was faster, and a step needs it saved first', async () => {
  const inStatus = (status: number) =>
    yes({ basShopRenovationReport: { ...header, status }, positions: [], basPreShopAttachments: [photo('__,__a.jpg')] })
  await open('apply/editApply?id=7')
  await page.type('店铺地址', '人民路 10 号')
  page.replies['getRenovationReportDetail/7'] = inStatus(1)
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('单据已送审或已审核，不能修改'))
  expect(page.text()).toMatch(/您填写的，没有保存.*人民路 10 号/)
  expect(page.requests.filter(({ method }) => method === 'PUT')).toEqual([])
  page.close()

  await open('apply/editApply?id=7', { 'getRenovationReportDetail/7': inStatus(4) })
  await page.type('店铺地址', '人民路 10 号')
  await page.tap('更多', '反审核')
  expect(page.text()).toContain('请先保存页面信息')
  expect((page.find('店铺地址') as HTMLInputElement).value).toBe('人民路 10 号')
})

test('a step that a colleague has taken already is reported, and isn’t offered any longer', async () => {
  const sent = { ...header, status: 1 }
  await open('apply/reviewApply?id=7', {
    'getRenovationReportDetail/7': yes({ basShopRenovationReport: sent }),
    'aud/audit': yes({ isError: true, message: '单据ZX7已生效，不能审核' }),
  })
  await page.tap('审核')
  await page.type('审核意见', '可以')
  page.replies['getRenovationReportDetail/7'] = yes({ basShopRenovationReport: { ...sent, status: 4 } })
  await page.tap('通过')
  await vi.waitFor(() => expect(page.text()).toContain('不能审核'))
  expect(page.sent('aud/audit')).toEqual([
    { billCode: 7, checkNote: '可以', checkResult: 1, ShopDecorateApplyFormAddHeader: true },
  ])
  await vi.waitFor(() => expect(page.text()).not.toContain('通过'))
})

test('an audit asks first if the shop has changed its application since it was opened', async () => {
  const asked = (shopArea: number) => yes({ basShopRenovationReport: { ...header, status: 1, shopArea } })
  await open('apply/reviewApply?id=7', {
    'getRenovationReportDetail/7': asked(120),
    'aud/audit': yes({ isError: false }),
  })
  const pass = async () => {
    await page.tap('审核')
    await page.type('审核意见', '可以')
    await page.tap('通过')
  }
  page.replies['getRenovationReportDetail/7'] = asked(480)
  await pass()
  await vi.waitFor(() => expect(page.text()).toContain('店铺面积 120 → 480'))
  await page.tap('先看一看')
  expect([
    [...document.querySelectorAll('input')].some(({ value }) => value === '480'),
    page.sent('aud/audit').length,
  ]).toEqual([true, 0])
  await pass()
  await page.tap('仍然审核')
  await vi.waitFor(() => expect(page.sent('aud/audit')).toHaveLength(1))
})

test('an acceptance that was saved without an answer is found again, and not filed twice', async () => {
  const shop = encodeURIComponent(JSON.stringify({ ...header, renovationPosition: '3:橱窗', id: 9 }))
  let filed = 0
  const { path } = stages.acceptance
  const found = {
    [`/prod/extend/basicdata/api/services/app${path}/queryRenovationAcceptance`]: () =>
      yes({ data: filed ? [{ id: 21 }] : [] }),
  }
  await open(`acceptance/addAcceptance?shop=${shop}`, {
    ...found,
    'acceptance/addRenovationAcceptance': () => (filed++, noConnection()),
    'getRenovationAcceptanceDetail/21': yes({
      basShopRenovationAcceptance: {
        id: 21,
        status: 0,
        planId: 9,
        billType: 1,
        startTime: '2026-12-24T00:00:00Z',
        shelfTime: null,
      },
      basPreShopAttachments: [],
    }),
    'modifyRenovationAcceptance/21': yes({ id: 21 }),
  })
  await page.tap('今天', '保存')
  await vi.waitFor(() => expect(page.text()).toContain('保存成功'))
  expect(filed).toBe(1)
  expect(page.requests.find(({ name }) => name.endsWith('addRenovationAcceptance'))?.body).toMatchObject({
    planId: 9,
    decorationType: '新装',
    startTime: null,
    shelfTime: expect.stringMatching(/T00:00:00.000Z$/),
    ShopDecorateAcceptanceFormHeader: true,
  })
})

test('of three pictures one is too large, one fails and is reported, and only the first is kept', async () => {
  let sent = 0
  await open('apply/editApply?id=7', {
    'ImageUpload/UploadImageAndCompress': () =>
      ++sent === 1
        ? plain({ result: [{ sourceFileName: 'new.jpg', imagePath: 'p/new.jpg' }] })
        : plain({ error: '服务忙' }),
  })
  await page.tap('装修前店铺照片')
  const input = document.querySelector<HTMLInputElement>('input[type=file]')!
  const files = [1, 10 * 1024 ** 2 + 1, 1].map((size, index) =>
    Object.defineProperty(new File(['x'], `${index}.jpg`), 'size', { value: size }),
  )
  Object.defineProperty(input, 'files', { value: files })
  input.dispatchEvent(new Event('change'))
  await vi.waitFor(() => expect(page.text()).toContain('第3张图片上传失败'))
  expect(sent).toBe(2)
  expect(document.querySelectorAll('.photos .photo:not(.failed)')).toHaveLength(2)
})

test('the only cause ticked in a filter can be unticked again', async () => {
  await open('apply/index')
  const asked = () => page.sent('renovation/queryRenovationReport').at(-1)?.renovationCauses
  await page.tap('筛选', '翻新原因', '新店开业', '确定（1）', '确定')
  expect(asked()).toEqual([1])
  await page.tap('筛选', '翻新原因', '重置', '确定', '确定')
  expect(asked()).toBeUndefined()
})

test('a list sends only the chosen filters, and opens a document on the page for its next step', async () => {
  const rows = [
    { ...header, status: 4, businessStatuses: 4, renovationPosition: '' },
    { ...header, id: 8, shopName: '滨江店', status: 4, businessStatuses: 0 },
  ]
  await open('apply/index', {
    'renovation/queryRenovationReport': yes({ data: rows }),
    'getRenovationReportDetail/8': application,
  })
  await vi.waitFor(() => page.find('滨江店'))
  const [asked] = page.sent('renovation/queryRenovationReport')
  expect(asked).toEqual({
    ouIds: [3],
    businessStatuses: [0],
    startTime: expect.any(String),
    endTime: expect.any(String),
    pageRequest: { page: 1, size: 10 },
    ShopDecorateApplyFormAddHeader: true,
  })
  expect(page.sent('ModuleManagement/GetButtonPermission')[0]).toEqual({
    appFirstScreen: 'true',
    url: 'ShopDecorateApplyForm',
  })
  for (const [shop, route] of [
    ['滨江店', 'editApply'],
    ['人民路店', 'reviewApply'],
  ]) {
    await page.tap(shop)
    await vi.waitFor(() => expect(page.stack.top?.route).toBe(`${folder}/apply/${route}`))
    await page.stack.back()
  }
})

test('a deleted application shows a message, and doesn’t open as an empty one', async () => {
  await open('apply/editApply?id=7', { 'getRenovationReportDetail/7': yes({ basShopRenovationReport: null }) })
  expect(page.text()).toContain('记录不存在或已被删除')
})
