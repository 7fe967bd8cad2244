import { afterEach, expect, test, vi } from 'vitest'
import { events, hideToast } from '@/platform'
import { startScanInputs } from '@/scan'
import { noConnection, openPage, storeUser, type Replies } from '#test/openPage'
import { storage } from '#test/storage'
import '@/writeOff/DetailsFrame.vue'
import '@/writeOff/TypeFrame.vue'
import './ScanPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => {
  hideToast()
  page?.close()
})

const look = 'CrmActivityVerification/GetCheckLuckDetailByUser'
const use = 'CrmActivityVerification/CheckLuckByUser'
const prize = { code: 0, resultInfo: { luckCode: 'A1', activeName: '大转盘', prizeName: '围巾', luckTime: '' } }
const usedIn = (name: string, later = 0) => ({
  code: 1,
  msg: '已核销',
  resultInfo: { ...prize.resultInfo, luckTime: new Date(Date.now() + later).toISOString(), name },
})
const used = usedIn('人民路店')
const kept = {
  activeType: [{ name: '大转盘', moduleCode: 'TurnplateActApp', type: 4 }],
  CurrentShop: { id: 11, name: '人民路店' },
}
const open = async (replies: Replies) =>
  void (page = await openPage('/pages/writeOff/WriteOffDetails/WriteOffDetails?activeType=4&code=A1&shopId=12', {
    user: storeUser,
    storage: kept,
    replies,
  }))

startScanInputs()

test('a write-off without an answer is looked for, and sent once', async () => {
  await open({ [look]: prize, [use]: noConnection() })
  page.replies[use] = () => {
    page.replies[look] = used
    return noConnection()
  }
  await page.tap('确认核销')
  expect(page.text()).not.toContain('收银台')
  await page.tap('确认')
  expect([page.text().includes('核销成功'), page.text().includes('确认核销'), page.sent(use).length]).toEqual([
    true,
    false,
    1,
  ])
  // A store user writes off for the user's own shop, whatever the address says.
  expect(page.sent(use)[0]).toEqual({ activeType: 4, luckCode: 'A1', shopId: 11, shopIdOuId: 3, memberId: '' })
})

test('an empty answer to a write-off is a success', async () => {
  await open({ [look]: prize, [use]: null })
  await page.tap('确认核销', '确认')
  expect(page.text()).toContain('核销成功')
})

test("a write-off with an unknown result isn't sent again, and a later look-up shows the outcome", async () => {
  await open({ [look]: prize, [use]: noConnection() })
  page.replies[use] = () => {
    page.replies[look] = noConnection()
    return noConnection()
  }
  await page.tap('确认核销', '确认')
  expect(page.text()).toContain('不知道是否已核销')
  await page.tap('我知道了')
  expect(page.text()).not.toContain('确认核销')
  page.replies[look] = used
  await page.tap('重新查询')
  expect([page.text().includes('核销成功'), page.sent(use).length]).toEqual([true, 1])
})

test.each([
  [{ code: 0 }, 'A1：核销成功'],
  [{ code: 1, msg: '不在活动时间' }, 'A1：不在活动时间'],
])(
  'a user who continues with the next code before the answer still learns the outcome of the first: %j',
  async (reply, words) => {
    let answer = (_reply: unknown) => {}
    await open({ [look]: prize, [use]: () => new Promise((resolve) => (answer = resolve)) })
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    await page.tap('确认核销', '确认')
    await vi.advanceTimersByTimeAsync(5000)
    vi.useRealTimers()
    await page.tap('不再等待')
    expect(page.text()).toContain('不知道是否已核销')
    await page.tap('我知道了')
    window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code: 'B2' } }))
    await vi.waitFor(() => expect(page.text()).toContain('确认核销'))
    page.replies[look] = { ...reply, resultInfo: null }
    answer(reply)
    await page.settle()
    expect(page.text()).toContain(words)
  },
)

test.each([
  ['is sent once more', ['确认核销', '确认'], 2],
  ['is about to be', ['确认核销'], 1],
])("a write-off's late success still counts after a second try has begun: it %s", async (_case, taps, times) => {
  const answers: ((reply: unknown) => void)[] = []
  await open({ [look]: prize, [use]: () => new Promise((resolve) => answers.push(resolve)) })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await page.tap('确认核销', '确认')
  await vi.advanceTimersByTimeAsync(5000)
  vi.useRealTimers()
  await page.tap('不再等待', '我知道了', '重新查询', ...taps)
  page.replies[look] = used
  answers[0]({ code: 0 })
  await page.settle()
  if (times === 2) answers[1]({ code: 1, msg: '已核销' })
  else await page.tap('确认')
  await page.settle()
  expect([page.text().includes('核销成功'), page.text().includes('我知道了'), page.sent(use).length]).toEqual([
    true,
    false,
    times,
  ])
})

test.each([
  ['another activity refuses its code', 2, 0, { code: 1, msg: '请换一个活动类型', resultInfo: null }],
  ['a colleague has used it by the next day', 4, 86_400_000, used],
  ['a colleague has used it ten minutes later', 4, 600_000, usedIn('人民路店', 600_000)],
  ['another shop has used it', 4, 0, usedIn('解放路店')],
  ['the service doesn’t say who has used it', 4, 0, { code: 1, msg: '已核销', resultInfo: null }],
])("a write-off without an answer isn't taken for a success when %s", async (_case, activeType, later, answer) => {
  await open({ [look]: prize, [use]: noConnection() })
  page.replies[use] = () => {
    page.replies[look] = noConnection()
    return noConnection()
  }
  await page.tap('确认核销', '确认', '我知道了')
  page.replies[look] = answer
  const now = Date.now()
  vi.spyOn(Date, 'now').mockReturnValue(now + later)
  await page.stack.open(`/pages/writeOff/WriteOffDetails/WriteOffDetails?activeType=${activeType}&code=A1`)
  await page.settle()
  expect([page.text().includes(answer.msg), page.text().includes('核销成功')]).toEqual([true, false])
  await page.tap('我知道了')
})

test('the next customer’s code waits until the confirmed one is written off', async () => {
  await open({ [look]: prize, [use]: null })
  let answer = (_found: object) => {}
  page.replies[look] = () => new Promise((resolve) => (answer = resolve))
  await page.tap('确认核销', '确认')
  window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code: 'B2' } }))
  page.replies[look] = { ...prize, resultInfo: { ...prize.resultInfo, luckCode: 'B2', prizeName: '手套' } }
  answer(prize)
  await vi.waitFor(() => expect(page.text()).toContain('手套'))
  expect(page.sent(use)).toMatchObject([{ luckCode: 'A1' }])
})

test("a refused write-off says why, and its code can't be written off after that", async () => {
  await open({ [look]: prize, [use]: { code: 1, msg: '请到解放路店核销' } })
  page.replies[use] = () => {
    page.replies[look] = used
    return { code: 1, msg: '请到解放路店核销' }
  }
  await page.tap('确认核销', '确认')
  expect(page.text()).toContain('请到解放路店核销')
  await page.tap('我知道了')
  expect([page.text().includes('核销成功'), page.text().includes('确认核销')]).toEqual([false, false])
})

test('a scan that finds nothing removes the details of the code before it', async () => {
  await open({ [look]: prize })
  expect(page.text()).toContain('围巾')
  page.replies[look] = { code: 1, msg: '核销码不存在' }
  window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code: 'A2' } }))
  await new Promise((resolve) => setTimeout(resolve, 50))
  await page.tap('我知道了')
  expect([page.text().includes('A2'), page.text().includes('围巾'), page.text().includes('确认核销')]).toEqual([
    true,
    false,
    false,
  ])
})

test('a code read by the camera opens above the page that asked, and the camera closes', async () => {
  page = await openPage('/pages/writeOff/activeScanning/activeScanning?activeType=4', {
    user: storeUser,
    storage: kept,
    replies: { [look]: prize },
  })
  await page.tap('扫码核销')
  expect(page.stack.top!.route).toBe('pages/customScan/customScan')
  events.emit('handleScan', { code: 'A1' })
  await vi.waitFor(() => expect(page.text()).toContain('围巾'))
  expect(page.stack.pages.map(({ route }) => route.split('/')[2])).toEqual(['activeScanning', 'WriteOffDetails'])
})

test('an invalid answer is reported, and the typed code stays', async () => {
  page = await openPage('/pages/writeOff/ManualWriteOff/ManualWriteOff?activeType=4', {
    user: storeUser,
    storage: kept,
    replies: { [look]: { code: 7 } },
  })
  await page.tap('确认核销')
  expect(page.sent(look)).toEqual([])
  hideToast()
  await page.settle()
  await page.type('请输入用户出示的资格码', 'A-1')
  await page.tap('确认核销')
  expect(page.text()).toContain('返回的内容无法识别')
  expect(page.find('请输入用户出示的资格码').querySelector('input')!.value).toBe('A-1')
})

test('the shop that the office has chosen stays, though the proposed one comes later', async () => {
  let propose: (found: unknown) => void = () => {}
  const proposed = new Promise((answer) => (propose = answer))
  page = await openPage('/pages/writeOff/activeScanning/activeScanning?activeType=4', {
    storage: kept,
    replies: {
      'OuManagement/GetTreeWithOuType': [{ id: 3, ouName: '示范零售' }],
      'ShopManagement/GetAllForSelect': () => proposed,
    },
  })
  await page.tap('店铺')
  storage.set('selectResult', { key: 'shop', data: { id: 12, ouId: 3, shopName: '解放路店' } })
  await page.stack.back()
  propose({ items: [{ id: 11, ouId: 3, shopName: '人民路店' }] })
  await page.settle()
  expect([page.text().includes('解放路店'), page.text().includes('人民路店')]).toEqual([true, false])
  await page.tap('组织')
  storage.set('selectResult', { key: 'ou', data: { id: 3, ouName: '示范零售' } })
  await page.stack.back()
  await page.settle()
  expect(page.text()).toContain('解放路店')
})
