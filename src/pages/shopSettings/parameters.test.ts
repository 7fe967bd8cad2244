import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/api'
import { currentShop } from '@/store'
import { customerUser, openPage, plain, refused, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import './ParametersPage.vue'
import './shops/PickUpPage.vue'
import './shops/ShopsPage.vue'

const option = (showValue: string, paraValue: number) => ({ showValue, paraValue })
const item = (paraId: number, widget: string, more: object = {}) => ({
  paraId,
  parameter: { paraCode: `P${paraId}` },
  access: 'basicdata',
  url: '/QuickSettings/Save',
  method: 'post',
  batchUrl: '/QuickSettings/BatchSave',
  batchMethod: 'put',
  payload: { widget, widgetName: `w${paraId}`, para: [], ...more },
})
const script = (event: string, content: string) => ({ event, content })
/** Patterns in the syntax of other languages. */
const unread = ['(?i)^[^x]*$', '(?>\\d+)'].map((pattern) => ({ pattern, errorMessage: '不对' }))
const items = [
  item(1, 'ComboBox', {
    para: [option('按天', 7), option('不限', 0)],
    listener: [
      script('statechange', "that.form.w2 = that.form[name] === '按天' ? '7' : '0'"),
      script('statechange', 'while (true) {}'),
    ],
  }),
  item(2, 'textEditor', {
    invisible: true,
    rules: unread.concat({ pattern: '/^\\d*$/g', errorMessage: '只能填数字' }),
  }),
  item(3, 'comboCheckBox', {
    para: [option('电话', 1), option('积分', 2)],
    listener: [
      script('afterinit', 'item.payload.list[1].label = `积分（${that.modalItem.basParaConfigs[1].showValue} 天）`'),
    ],
  }),
  item(4, 'textEditor', { invisible: false, rules: [{ required: true }] }),
]
const names = ['方式', '天数', '内容', '备注'].map((paraName, index) => ({ paraId: index + 1, paraName, seq: index }))
const config = {
  baseShopConfigs: [
    {
      shopId: 11,
      basParaConfigs: [
        { paraId: 2, showValue: '30', paraValue: '30' },
        { paraId: 1, showValue: '不限', paraValue: 0 },
        { paraId: 3, showValue: '电话', paraValue: '1' },
      ],
    },
    { shopId: 12, basParaConfigs: null },
  ],
  basParaSettings: names,
}
const shops = [11, 12, 13].map((id) => ({ id, shopName: `${id} 号店` }))
const yes = (data: unknown) => plain({ code: 200, data })
const replies = (more: Replies = {}): Replies => ({
  'ModuleManagement/GetButtonPermission': {},
  'ShopManagement/GetAllForSelect': { items: shops },
  'dtl/query': yes(items),
  // Not all answers have the gateway's code.
  'config/query': plain({ data: config }),
  ...more,
})
let page: Awaited<ReturnType<typeof openPage>>
async function open(
  options: Parameters<typeof openPage>[1] = {},
  address = 'component/CommonComponent/CommonComponent?ouId=3&id=9',
) {
  page = await openPage(`pages/OperatingParameter/${address}`, { ...options, replies: replies(options.replies) })
  await page.settle()
}
beforeEach(() => {
  settings.chainGateway = 'https://chain.test'
  vi.spyOn(console, 'error').mockReturnValue()
})
afterEach(() => {
  page.close()
  currentShop.value = undefined
})
/** Reloads the page with what its window has kept, as on a phone that was short of memory. */
async function reload(more: Replies = {}) {
  window.dispatchEvent(new Event('beforeunload'))
  const names = [`typed:${page.stack.top!.address}`, 'windowName']
  const left = Object.fromEntries(names.map((name) => [name, storage.get(name)]))
  page.close()
  await open({ storage: left, replies: more })
}
const filled = (words: string | RegExp) =>
  vi.waitFor(() =>
    expect(
      [...document.querySelectorAll('input.field')].map((input) => (input as HTMLInputElement).value).join('|'),
    ).toMatch(words),
  )

const customers = [{ contactId: 501 }, { contactId: 502 }]
test.each([
  ['shop', storeUser, '请先在首页选择店铺'],
  ['customer', { ...customerUser, userContacts: customers }, '请先在首页选择客户'],
  ['customer, but has none', customerUser, '当前用户没有客户'],
])('a user who works for a %s and has chosen none is told so, and sees no other shops', async (_whose, user, words) => {
  for (const address of [undefined, 'component/CommonComponent/NewCommonComponent?ouId=3']) {
    await open({ user }, address)
    expect(page.text()).toMatch(new RegExp(`${words}.*去首页`))
    expect(page.sent('ShopManagement/GetAllForSelect')).toHaveLength(0)
    page.close()
  }
})

test('a choice can fill another field, only changes are saved, and an endless script is stopped', async () => {
  await open({ replies: { 'QuickSettings/Save': null } })
  expect(page.text()).toMatch(/全部 3 家.*11 号店 方式.*天数.*12 号店.*未设置/)
  await page.tap('11 号店')
  await filled('30|')
  await page.tap('不限', '按天')
  await filled(/^7\|/)
  await vi.waitFor(() => expect(page.text()).toContain('“方式”的联动没有执行'))
  await page.tap('积分', '保存')
  await vi.waitFor(() => expect(page.text()).toContain('保存成功'))
  const place = { ouId: 3, shopId: 11 }
  expect(page.requests.filter(({ name }) => name === 'QuickSettings/Save').map(({ body }) => body)).toEqual([
    { paraCode: 'P1', ...place, paraValue: 7, showValue: '按天' },
    { paraCode: 'P2', ...place, paraValue: '7', showValue: '7' },
    { paraCode: 'P3', ...place, paraValue: '1', showValue: '电话' },
    { paraCode: 'P3', ...place, paraValue: '2', showValue: '积分（30 天）' },
  ])
  // Nothing entered for one shop is in the form of the next.
  await page.tap('12 号店')
  await filled(/^\|$/)
  expect(document.querySelectorAll('.param-ticks input:checked')).toHaveLength(0)
})

test.each([
  ['用我填写的', [['P2', '45']]],
  ['保留现在的', []],
])("a colleague's new ticks are kept, and the user chooses between two texts: %s", async (answer, texts) => {
  const withValues = (values: [paraId: number, value: string][]) =>
    yes({
      baseShopConfigs: [
        {
          shopId: 11,
          basParaConfigs: values.map(([paraId, value]) => ({ paraId, showValue: value, paraValue: value })),
        },
      ],
      basParaSettings: names,
    })
  const ticks = item(3, 'comboCheckBox', { para: [option('电话', 1), option('积分', 2), option('地址', 3)] })
  await open({
    replies: {
      'dtl/query': yes([item(2, 'textEditor'), ticks]),
      'config/query': withValues([
        [2, '30'],
        [3, '1'],
      ]),
      'QuickSettings/Save': null,
    },
  })
  await page.tap('11 号店')
  await page.type('天数', '45')
  await page.tap('积分')
  page.replies['config/query'] = withValues([
    [2, '60'],
    [3, '1,3'],
  ])
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('天数：您填写 45，现在是 60'))
  expect(page.sent('QuickSettings/Save')).toEqual([])
  await page.tap(answer)
  await vi.waitFor(() => expect(page.text()).toContain('保存成功'))
  const sent = page.requests.filter(({ name }) => name === 'QuickSettings/Save').map(({ body }) => body)
  expect((sent as { paraCode: string; paraValue: string }[]).map((one) => [one.paraCode, one.paraValue])).toEqual([
    ...texts,
    ['P3', '1'],
    ['P3', '2'],
    ['P3', '3'],
  ])
})

test("the user is asked again about a colleague's value if saving another value was refused", async () => {
  const ofOu = (days: string) => yes([{ paraId: 2, showValue: days, paraValue: days, paraName: '天数' }])
  const choice = item(1, 'ComboBox', { para: [{ showValue: '不限', paraValue: '' }] })
  await open(
    {
      replies: {
        'setting/query': yes([{ id: 9, paraTypeId: 2, paraName: '积分' }]),
        'dtl/query': yes([choice, item(2, 'textEditor')]),
        'config/query': ofOu('30'),
        'QuickSettings/Save': refused('店铺已停用'),
      },
    },
    'OperatingParameter',
  )
  await page.tap('积分')
  await filled('30')
  await page.type('天数', '45')
  // An option may stand for an empty value.
  await page.tap('请选择', '不限')
  page.replies['config/query'] = refused('请稍后')
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('请稍后'))
  await filled('45')
  page.replies['config/query'] = ofOu('60')
  for (const count of [1, 2]) {
    await page.tap('保存')
    await vi.waitFor(() => expect(page.text()).toContain('天数：您填写 45，现在是 60'))
    await page.tap('保留现在的')
    await vi.waitFor(() => expect(page.text()).toContain('1 项没有保存'))
    await page.tap('确定')
    const sent = page.requests.filter(({ name }) => name === 'QuickSettings/Save').map(({ body }) => body)
    expect(sent).toEqual(Array(count).fill({ paraCode: 'P1', ouId: 3, paraValue: '', showValue: '不限' }))
  }
})

test("a value that breaks its rule isn't saved and stays in its field, also after a reload", async () => {
  await open()
  await page.tap('11 号店')
  await page.type('天数', '三天')
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('只能填数字'))
  await filled('三天')
  expect(page.requests.some(({ name }) => name.startsWith('QuickSettings'))).toBe(false)
  await reload()
  await filled('三天')
  expect(page.find('11 号店')).toBeTruthy()
})

test('several shops get only the values filled in, a shop that refuses is named, and all is reloaded once', async () => {
  const third = ({ body }: { body: unknown }) =>
    (body as { shopId: number }[])[0].shopId === 13 ? refused('店铺已停用') : null
  await open({ replies: { 'QuickSettings/BatchSave': third } })
  await page.tap('批量设置')
  await page.type('备注', '元旦')
  await page.tap('积分', '选择店铺')
  await vi.waitFor(() => expect(page.text()).toContain('全选'))
  await page.tap('全选', '确定（3）')
  // The values of a shop are replaced: they go only if somebody wants it to.
  expect(page.text()).toMatch(/没有勾选的内容会从这些店铺去掉\s*11 号店：电话/)
  expect(page.sent('QuickSettings/BatchSave')).toEqual([])
  await page.tap('仍要保存')
  await vi.waitFor(() => expect(page.text()).toContain('13 号店：店铺已停用'))
  const sent = page.requests.filter(({ name }) => name === 'QuickSettings/BatchSave')
  expect([sent[0].method, sent[0].url.pathname, sent[0].body]).toEqual([
    'PUT',
    '/prod/basicdata/QuickSettings/BatchSave',
    [
      { paraCode: 'P3', ouId: 3, shopId: 11, paraValue: '2', showValue: '积分' },
      { paraCode: 'P4', ouId: 3, shopId: 11, paraValue: '元旦', showValue: '元旦' },
    ],
  ])
  // Their values are read when the page opens, before they are replaced, and once afterwards.
  expect([sent.length, page.sent('config/query').length]).toEqual([3, 3])
  await filled('元旦')
  await page.tap('确定')
})

test.each([false, true])(
  '批量设置 changes only the shops that the page is filtered by; reloaded: %s',
  async (isReloaded) => {
    const saved = { 'QuickSettings/BatchSave': null }
    await open({ replies: saved })
    await page.tap('店铺', '11 号店', '12 号店', '确定（2）', '批量设置')
    await page.type('备注', '元旦')
    if (isReloaded) await reload(saved)
    await filled('元旦')
    await page.tap('选择店铺')
    await vi.waitFor(() => expect(page.text()).toContain('全选'))
    await page.tap('全选', '确定（2）')
    await vi.waitFor(() => expect(page.text()).toContain('保存成功'))
    expect(page.requests.filter(({ name }) => name === 'QuickSettings/BatchSave')).toHaveLength(2)
  },
)

test.each([
  ['a host of its own', { access: '', url: '@evil.test/x', method: 'post' }],
  ['the trial installation', { access: 'prod/../uat/basicdata', url: '/x' }],
  ['another operation', { method: 'constructor' }],
])('a parameter that names %s is not saved there', async (_case, more) => {
  await open({ replies: { 'dtl/query': yes([{ ...item(4, 'textEditor'), ...more }]) } })
  await page.tap('11 号店')
  await page.type('备注', 'x')
  await page.tap('保存')
  await vi.waitFor(() => expect(page.text()).toContain('1 项没有保存'))
  expect(
    page.requests.every(
      ({ url }) =>
        ['https://chain.test', 'https://erp.test', 'http://app.test'].includes(url.origin) &&
        !url.pathname.startsWith('/uat'),
    ),
  ).toBe(true)
  await page.tap('确定')
})

test.each([
  ['basicdata', '/x'],
  ['/prod/basicdata', '/x'],
  [null, 'prod/basicdata/x'],
])('a parameter with the access “%s” and the url “%s” is saved in the real installation', async (access, url) => {
  await open({ replies: { 'dtl/query': yes([{ ...item(4, 'textEditor'), access, url }]), x: null } })
  await page.tap('11 号店')
  await page.type('备注', 'x')
  await page.tap('保存')
  expect(page.requests.map((one) => one.url.pathname)).toContain('/prod/basicdata/x')
})

test('a store user sees only their own shop, and needs the right to change it', async () => {
  currentShop.value = { id: 12, name: '12 号店', code: 'S12', type: 0 }
  await open({
    user: storeUser,
    storage: { CurrentShop: currentShop.value, CurrentShopID: 12 },
    replies: { 'ModuleManagement/GetButtonPermission': { Update: false } },
  })
  expect([page.text().includes('11 号店'), page.sent('ShopManagement/GetAllForSelect')]).toEqual([false, []])
  await page.tap('12 号店')
  expect(page.text()).not.toContain('保存')
})

test("an organisation's settings and their change log open from the list of settings", async () => {
  const list = [
    { id: 9, paraTypeId: 2, paraName: '积分', remark: '对新积分生效' },
    { id: 8, paraTypeId: 3, paraName: '退货' },
  ]
  await open(
    {
      replies: {
        'setting/query': yes(list),
        'config/query': yes([{ paraId: 4, showValue: '旧', paraName: '备注' }]),
        'log/query': yes([]),
        'QuickSettings/Save': null,
      },
    },
    'OperatingParameter',
  )
  await page.tap('积分的修改日志')
  expect(page.text()).toContain('暂无记录')
  await page.tap('知道了', '积分')
  await filled('旧')
  await page.type('备注', '新')
  await page.tap('保存')
  await vi.waitFor(() =>
    expect(page.requests.find(({ name }) => name === 'QuickSettings/Save')?.body).toEqual({
      paraCode: 'P4',
      ouId: 3,
      paraValue: '新',
      showValue: '新',
    }),
  )
  await page.tap('退货')
  expect(page.stack.top?.address).toContain('CommonComponent/CommonComponent?ouId=3&id=8')
})

test('whether deposits can be collected in another shop is shown and saved as a shop property', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  await open(
    {
      replies: {
        'config/query': yes([{ id: 11, propertyValueCode: 'true', itemName: '是' }]),
        'BatchTask/BatchUpdate': null,
      },
    },
    'component/CommonComponent/NewCommonComponent?ouId=3',
  )
  expect(page.text()).toMatch(/11 号店 开启 12 号店 未设置/)
  await page.tap('11 号店', '开启')
  expect(page.sent('BatchTask/BatchUpdate')).toEqual([])
  await page.tap('11 号店', '关闭')
  await vi.advanceTimersByTimeAsync(5000)
  expect(page.requests.find(({ name }) => name === 'BatchTask/BatchUpdate')?.body).toEqual({
    remarks: '',
    type: 3,
    tables: [
      { tableId: 11, tableDtls: [{ seq: 0, propertyId: 1706, propertyValueCode: false, propertyValueName: false }] },
    ],
    tags: [],
    deleteTags: [],
  })
  expect(page.sent('config/query')).toHaveLength(2)
  vi.useRealTimers()
})
