import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, refused, type Replies, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import './ChooseFromGroupPage.vue'
import './NewMessagePage.vue'
import './ChooseCustomersPage.vue'

vi.mock('@/platform/pictures', () => ({ shrinkPicture: async () => new Blob(['small'], { type: 'image/jpeg' }) }))

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

const list = 'GuiderV2MemberService/GetMemberListBySerEmployee'
const send = 'GuiderV2BatchSend/BatchSendCommon'
const group = Array.from({ length: 25 }, (_, index) => ({
  id: index + 1,
  customerId: 101 + index,
  memberName: `客户${index + 1}号`,
}))
/** Pages, counted from 1, of the customers whose name matches. */
const found =
  (rows: typeof group) =>
  ({ fields }: Sent) => {
    const {
      skipCount,
      maxResultCount,
      quickName = '',
    } = fields as { skipCount: number; maxResultCount: number; quickName?: string }
    const fitting = rows.filter(({ memberName }) => memberName.includes(quickName))
    return {
      totalCount: fitting.length,
      items: fitting.slice((skipCount - 1) * maxResultCount, skipCount * maxResultCount),
    }
  }
let signIns = 0
let readings = 0
const open = (address: string, replies: Replies = {}, storage = {}) =>
  openPage(`/pages/guider/${address}`, {
    storage: { Authorization: `M${++signIns}`, guiderMess: { employeeId: 1002 }, ...storage },
    replies: {
      'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider' }],
      'GuiderV2Login/GetParaByCode': null,
      'GuiderV2MemberService/GeGrouptMemberFriendCount': 9,
      'GuiderV2MemberService/GetEmployeeFriend': { totalCount: 25, memberCount: 25, fanCount: 0 },
      'GuiderV2BatchSend/GetAllLogs': { totalCount: 0, items: [] },
      [list]: found(group),
      [send]: true,
      ...replies,
    },
  })
const users = (at = -1) => page.sent(send).at(at)!.users as object[]
/** Opens the message to a group, for all members but two, one of whom is further down in the list. */
async function writeToGroup(replies?: Replies) {
  page = await open('groupSending/groupSending?mbGroupId=5&mbGroupName=A%26mbGroupId%3D6', replies)
  await page.tap('全选', '客户3号', '客户7号', '下一步（23人）')
  await page.type('消息内容', '新款到店')
}

test('a message to all but some names each recipient, seen or not, and never sends a condition', async () => {
  await writeToGroup()
  expect(page.text()).toContain('A&mbGroupId=6 · 23人')
  await page.tap('发送（23人）')
  expect(page.text()).toContain('发给 23 位客户？')
  expect(page.sent(send)).toEqual([])
  await page.tap('发送')
  expect(page.sent(send)).toMatchObject([{ isAll: false, isMember: true, msgInfo: { contentKeyValue: '新款到店' } }])
  expect(users()).toEqual(group.filter(({ id }) => id !== 3 && id !== 7).map(({ id: memberId }) => ({ memberId })))
  // The next message starts empty.
  expect(page.stack.top?.route).toBe('pages/guider/massmes/massmes')
  expect(
    Object.keys(sessionStorage).filter((name) =>
      ['textMsg', 'selectPra', 'exceptUsers', 'memberCondition'].includes(name),
    ),
  ).toEqual([])
  // The group's list has no ticks either. Otherwise the same customers would get another message.
  await page.stack.back()
  await page.settle()
  expect(page.text()).toContain('下一步')
  expect(page.text()).not.toContain('（23人）')
})

test.each([
  [
    'that breaks off half read',
    ({ fields }: Sent) =>
      fields.maxResultCount === 500 ? { totalCount: 25, items: group.slice(0, 20) } : found(group)({ fields } as Sent),
    '名单没有读完整',
  ],
  [
    'that moves while it is read, and so repeats somebody in place of another,',
    ({ fields }: Sent) =>
      fields.maxResultCount === 500
        ? { totalCount: 25, items: [...group.slice(0, 24), group[readings++ % 2]] }
        : found(group)({ fields } as Sent),
    '名单没有读完整',
  ],
  [
    'that a colleague has emptied',
    ({ fields }: Sent) =>
      fields.maxResultCount === 500 ? { totalCount: 0, items: [] } : found(group)({ fields } as Sent),
    '名单里现在没有客户了',
  ],
])('a list %s sends nothing, and the message stays', async (_case, reply, words) => {
  await writeToGroup({ [list]: reply })
  await page.tap('发送（23人）')
  expect(page.text()).toContain(words)
  expect(page.sent(send)).toEqual([])
  expect((page.find('消息内容') as HTMLTextAreaElement).value).toBe('新款到店')
})

test('a message’s refused part can be resent, but one without an answer only after checking the log', async () => {
  const picture = { picurl: 'https://pictures.test/1.jpg' }
  await writeToGroup({
    [send]: ({ fields }: Sent) =>
      (fields.msgInfo as { contentTypeId?: number }).contentTypeId ? refused('图片已过期') : true,
  })
  sessionStorage.setItem('picObj', JSON.stringify(picture))
  await page.type('消息内容', '新款到店了')
  await page.tap('发送（23人）', '发送')
  expect(page.text()).toContain('图片：图片已过期')
  await page.tap('确定')
  expect((page.find('消息内容') as HTMLTextAreaElement).value).toBe('')
  // The remaining parts still go to the same customers.
  await page.tap('收件人', '下一步（23人）')
  page.replies[send] = noConnection()
  await page.tap('发送（23人）', '发送')
  expect(page.sent(send)).toHaveLength(3)
  await page.tap('查看群发记录')
  expect(page.stack.top?.route).toBe('pages/guider/massmes/massmes')
  await page.stack.back()
  await page.settle()
  await page.tap('发送（23人）')
  expect(page.sent(send)).toHaveLength(3)
  expect(page.text()).toContain('请先确认')
  page.replies[send] = true
  await page.tap('没有发出，重新发送', '发送（23人）', '发送')
  expect(page.sent(send)).toHaveLength(4)
})

test('a guide who doesn’t wait for the answer is informed later, and the next message isn’t affected', async () => {
  let answer = (_reply: unknown) => {}
  await writeToGroup({ [send]: () => new Promise((resolve) => (answer = resolve)) })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await page.tap('发送（23人）', '发送')
  expect(page.text()).not.toContain('不再等待')
  await vi.advanceTimersByTimeAsync(5000)
  vi.useRealTimers()
  await page.tap('不再等待', '查看群发记录')
  await page.stack.back()
  await page.settle()
  expect(page.text()).toContain('可能已经发出')
  sessionStorage.setItem('textMsg', JSON.stringify('下一条'))
  answer(true)
  await page.settle()
  expect(page.text()).toContain('文字已发给 23 位客户')
  expect(JSON.parse(sessionStorage.getItem('textMsg')!)).toBe('下一条')
})

test('a text that may have been sent takes no phrase, and leaving the page shows a warning', async () => {
  await writeToGroup({ [send]: noConnection() })
  await page.tap('发送（23人）', '发送', '查看群发记录')
  sessionStorage.setItem('dataQYWord', JSON.stringify({ id: 4, text: '，欢迎试穿' }))
  await page.stack.back()
  await page.settle()
  const text = () => (page.find('消息内容') as HTMLTextAreaElement).value
  expect(text()).toBe('新款到店')
  await page.tap('发送（23人）')
  expect(page.sent(send)).toHaveLength(1)
  void page.stack.mayClear()
  await page.settle()
  expect(page.text()).toContain('离开后这里不会保留')
  await page.tap('取消', '没有发出，重新发送')
  expect(text()).toBe('新款到店，欢迎试穿')
})

test('a new text can still be changed if it begins like an older one that may have been sent', async () => {
  const older = { 'attempt:massMessage:新款到店': { note: true, at: Date.now() } }
  page = await open('newMassDistribution/newMassDistribution', {}, older)
  await page.type('消息内容', '新款到店')
  expect(page.text()).toContain('可能已经发出')
  expect((page.find('消息内容') as HTMLTextAreaElement).readOnly).toBe(false)
})

test('another window offers a closed one’s message, and still warns that it may have been sent', async () => {
  await writeToGroup({ [send]: noConnection() })
  await page.tap('发送（23人）', '发送', '查看群发记录')
  window.dispatchEvent(new Event('pagehide'))
  const address = 'pages/guider/newMassDistribution/newMassDistribution'
  const left = { ...(storage.get(`typed:${address}`) as object), window: 'another' }
  const tried = storage.get('attempt:massMessage:新款到店')
  page.close()
  sessionStorage.clear()
  page = await open(
    'newMassDistribution/newMassDistribution',
    {},
    {
      [`typed:${address}`]: left,
      'attempt:massMessage:新款到店': tried,
    },
  )
  await page.tap('继续填写')
  expect([(page.find('消息内容') as HTMLTextAreaElement).value, page.text().includes('可能已经发出')]).toEqual([
    '新款到店',
    true,
  ])
})

test('a reopened choice shows who was left out, fans go by their own id, and no tag means nobody', async () => {
  const fans = [1, 2, 3].map((number) => ({
    id: 200 + number,
    memberId: 0,
    openId: `o${number}`,
    nickName: `粉丝${number}号`,
  }))
  page = await open('newMassDistribution/newMassDistribution', {
    'GuiderV2FanService/Search': { totalCount: 3, items: fans },
    'GuiderV2MemberService/GetAllTags': [],
  })
  await page.tap('选择客户', '粉丝', '全选', '粉丝2号', '确定')
  await page.type('消息内容', '新款到店')
  await page.tap('2人')
  expect(page.find('粉丝2号').closest('[role=checkbox]')!.getAttribute('aria-checked')).toBe('false')
  expect(page.find('粉丝3号').closest('[role=checkbox]')!.getAttribute('aria-checked')).toBe('true')
  const asked = page.sent(list).length
  await page.tap('标签')
  await page.stack.back()
  await page.settle()
  expect(page.text()).toContain('请先选择标签')
  expect(page.sent(list)).toHaveLength(asked)
  await page.stack.back()
  await page.settle()
  await page.tap('发送（2人）', '发送')
  expect(users()).toEqual([{ openId: 'o1' }, { openId: 'o3' }])
})

test.each([
  ['all of a list, by its condition', { sex: [1] }, ['全选'], { isAll: true, users: [] }],
  ['all but one, by their customer ids', {}, ['全选', '粉丝1号'], { isAll: false, users: [{ customerId: 202 }] }],
  [
    'those of some days, by their customer ids, because a message can’t be limited to days',
    { subscribeTimeBegin: '2026-12-01T00:00:00Z' },
    ['全选'],
    { isAll: false, users: [{ customerId: 201 }, { customerId: 202 }] },
  ],
])('fans without an id for messages are reached all the same: %s', async (_case, filter, ticks, sent) => {
  const fans = [1, 2].map((number) => ({ id: 200 + number, memberId: 0, nickName: `粉丝${number}号` }))
  page = await open(
    'newMassDistribution/newMassDistribution',
    { 'GuiderV2FanService/Search': { totalCount: 2, items: fans } },
    { fansQFSelet: filter },
  )
  await page.tap('选择客户', '粉丝', ...ticks, '确定')
  await page.type('消息内容', '新款到店')
  await page.tap(`发送（${sent.isAll ? 2 : sent.users.length}人）`, '发送')
  expect(page.sent(send)).toMatchObject([{ ...sent, isMember: false }])
  if (sent.isAll) expect(page.sent(send)[0].fanCondition).toMatchObject(filter)
})

test('ticking the loaded rows chooses only these and survives a search, but a search ends 全选', async () => {
  page = await open('newMassDistribution/newMassDistribution')
  await page.tap('选择客户')
  for (const { memberName } of group.slice(0, 10)) await page.tap(memberName)
  expect(page.text()).toContain('（10人）')
  await page.type('搜索', '客户25号')
  // The list follows what is typed.
  await vi.waitFor(() => page.find('客户25号'))
  await page.tap('客户25号')
  expect(page.text()).toContain('（11人）')
  await page.tap('全选')
  await page.type('搜索', '客户2')
  await vi.waitFor(() => page.find('共 7 位'))
  expect(page.text()).toContain('全选已取消')
  expect(page.text()).not.toContain('人）')
})

test('ticked customers are ticked again after a reload, except after 全选 of a search', async () => {
  const address = 'groupSending/groupSending?mbGroupId=5'
  const reload = async () => {
    const ticksInHand = JSON.parse(sessionStorage.getItem('ticksInHand')!)
    page.close()
    page = await open(address, {}, { ticksInHand })
  }
  page = await open(address)
  await page.tap('客户3号', '客户7号')
  await reload()
  expect(page.text()).toContain('（2人）')
  await page.type('搜索', '客户1')
  // All customers for the typed text are ticked, however soon the button is tapped.
  await page.tap('全选')
  expect(page.text()).toContain('（11人）')
  await reload()
  expect(page.text()).not.toContain('人）')
  // Ticks on a page that was left are forgotten.
  await page.tap('客户3号')
  page.close()
  expect(sessionStorage.getItem('ticksInHand')).toBeNull()
})

test('a filter that was changed but not confirmed adds nobody to the customers chosen before', async () => {
  page = await open('newMassDistribution/newMassDistribution', {
    'GuiderV2MemberService/GetAllTags': () => new Promise(() => {}),
    'GuiderV2MemberService/GetAllGrades': [],
  })
  sessionStorage.setItem('filterSelect', JSON.stringify({ tagList: [4] }))
  await page.tap('选择客户', '会员', '全选', '确定', '25人')
  expect(page.text()).toContain('取消全选')
  // The filter's tags are still loading. If the filter were confirmed now, it would have no tags.
  await page.tap('筛选', '确定筛选')
  expect(page.text()).toContain('标签还没有加载出来')
  expect(JSON.parse(sessionStorage.getItem('filterSelect')!)).toEqual({ tagList: [4] })
  await page.stack.back(2)
  sessionStorage.setItem('filterSelect', JSON.stringify({ tagList: [] }))
  await page.tap('25人')
  expect([page.text().includes('取消全选'), page.text().includes('确定（')]).toEqual([false, false])
})

test('a picture replaces goods and phrase id, and a new message asks before it replaces this one', async () => {
  await writeToGroup({
    'WxMediaTempManagement/UploadFile': { host: 'https://a.test/', files: [{ filePath: '1.jpg' }] },
  })
  sessionStorage.setItem('dataQYgoods', JSON.stringify({ goods_commonid: '9', goods_name: '大衣' }))
  sessionStorage.setItem('dataQYWord', JSON.stringify({ id: 4, text: '，欢迎试穿' }))
  await page.tap('群发记录')
  await page.stack.back()
  await page.settle()
  expect(page.text()).toContain('大衣')
  const input = document.querySelector<HTMLInputElement>('input[type=file]')!
  Object.defineProperty(input, 'files', { value: [new File(['x'], 'a.jpg', { type: 'image/jpeg' })] })
  input.dispatchEvent(new Event('change'))
  await vi.waitFor(() => expect(page.text()).not.toContain('大衣'))
  expect(page.text()).toContain('已换成图片，去掉了商品')
  await page.tap('发送（23人）', '发送')
  expect(page.sent(send).map(({ msgInfo }) => msgInfo)).toMatchObject([
    { contentKeyValue: '新款到店，欢迎试穿', data: '' },
    { contentTypeId: 1 },
  ])
  page.close()

  await writeToGroup()
  await page.tap('群发记录', '会员群发')
  expect([page.text().includes('还没有发送'), sessionStorage.getItem('textMsg')]).toEqual([
    true,
    expect.stringContaining('新款'),
  ])
  await page.tap('放弃')
  expect([page.stack.top?.route, sessionStorage.getItem('textMsg')]).toEqual([
    'pages/guider/chooseMember/chooseMember',
    null,
  ])
})

test('a customer who is in the list twice gets the message once', async () => {
  const [first, second] = group
  const rows = [first, { ...first, id: 7 }, second, second]
  page = await open('newMassDistribution/newMassDistribution', { [list]: found(rows) })
  await page.tap('选择客户')
  expect(page.text().match(/客户\d号/g)).toEqual(['客户1号', '客户2号'])
  await page.tap('全选', '确定')
  await page.type('消息内容', '新款到店')
  await page.tap('发送（4人）')
  expect(page.text()).toContain('发给 2 位客户？')
})
