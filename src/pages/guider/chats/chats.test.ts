import { afterEach, expect, test, vi } from 'vitest'
import { noConnection, openPage, refused, type Sent } from '#test/openPage'
import { storage } from '#test/storage'
import { validityText } from '@/guider/messages'
import type { GuideCoupon } from '@/guider/requests'
import { inWords } from './messagePreview'
import { hasArrived, checkSendable, outgoing, guideTexts, readContent, writtenItem } from './messages'
import './ChatRoomPage.vue'
import './MessagesPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

const kept = (type: number, content: string) => ({ type, content })
const guideReplies = { 'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider' }], 'GuiderV2Login/GetParaByCode': null }
const signedIn = { Authorization: 'G', guiderMess: { groupId: 1, ouId: 3, employeeId: 1002 } }
const address = '/pages/guider/chatRoom/chatRoom?openId=o1&from=g1&to=o1'
const send = 'NoValidationApplicationServiceManagement/ChatMessagesSyncNewBack'
const contents = () =>
  page.sent(send).map(({ chatMessagesInfos }) => (chatMessagesInfos as { content: string }[])[0].content)

test.each([
  ['html[<b>卡片</b>]', { kind: 'html', content: '<b>卡片</b>' }],
  ['img[https://a.test/1.jpg]', { kind: 'img', content: 'https://a.test/1.jpg' }],
  ['[哭] 关于 html[1] 的 [没有]', { kind: 'text', content: '😢 关于 html[1] 的 [没有]' }],
])('the chat message %s is shown as a card, a picture or text, whichever it is', (content, shown) =>
  expect(readContent(content)).toEqual(shown),
)

test.each([
  ['2026-03-05T00:00:00Z', '2026-04-30T00:00:00Z', '2026.03.05-2026.04.30'],
  ['2026-03-05T00:00:00Z', undefined, '2026.03.05-'],
  [undefined, undefined, '领取后 7 天'],
])('a coupon valid from %s until %s shows "%s"', (effectiveStart, effectiveEnd, text) =>
  expect(validityText({ effectiveStart, effectiveEnd, effectiveTimeStr: '领取后 7 天' } as GuideCoupon)).toBe(text),
)

test.each([
  ['img[https://a.test/1.jpg]', '[图片]'],
  ['html[<div style="color:red"><b>大衣</b><span>￥99 &amp; 包邮</span></div>]', '[卡片] 大衣 ￥99 & 包邮'],
  ['[哭] 在吗', '😢 在吗'],
])('the list of chats shows the message %s as "%s"', (content, words) =>
  expect(inWords(content, ((_key: string, text: string) => text) as never)).toBe(words),
)

test('each message has only its own fields, and a coupon’s text is never parsed as HTML', () => {
  const sides = { openId: 'o1', from: 'g1', to: 'o1' }
  const coupon = {
    id: 1,
    couponName: 'A',
    couponTypeid: 1,
    denomination: 50,
    discount: 0,
    expdImited: false,
    expdAmount: 0,
    expdQty: 0,
    expdImitedStr: '<img src=x>',
  }
  const card = outgoing({ kind: 'Voucher', coupon }, sides, { groupId: 1 })
  expect(card).toMatchObject({
    isText: false,
    chatMessagesInfos: [{ type: 'Voucher', data: JSON.stringify(coupon) }],
    from: 'g1',
  })
  expect(writtenItem({ kind: 'Voucher', coupon }).content).not.toContain('<img')
  expect(
    [1, 2, 3].map((couponTypeid) => checkSendable({ kind: 'Voucher', coupon: { ...coupon, couponTypeid } })),
  ).toEqual([true, true, false])
  expect(outgoing({ kind: 'text', text: '好' }, sides, {})).toMatchObject({
    isText: true,
    chatMessagesInfos: [{ type: '', content: '好', data: '好' }],
  })
})

test('conversations are found by name, also where the service doesn’t search', async () => {
  const talk = (openId: string, fanNickName: string, msgNum: number) => ({
    openId,
    fanNickName,
    msgNum,
    content: '在吗',
  })
  page = await openPage('pages/guider/message/message', {
    storage: signedIn,
    replies: {
      ...guideReplies,
      'MessageManagement/GetEmployeeAll': { items: [talk('o1', 'Anna', 2), talk('o2', '', 3)], totalCount: 2 },
    },
  })
  expect(page.text()).toContain('未读消息(5)')
  await page.type('搜索', 'ann')
  await page.tap('搜索')
  expect(page.text()).toContain('未读消息(2)')
  expect(page.text()).not.toContain('客户')
})

test.each([
  ['nothing is new', [kept(1, '好'), kept(2, '在吗')], ['好'], false],
  ['it came on top', [kept(1, '好'), kept(1, '好'), kept(2, '在吗')], ['好'], true],
  ['the customer has answered since', [kept(2, '谢谢'), kept(1, '好'), kept(2, '在吗')], [], true],
  ['only the customer has written it', [kept(2, '好'), kept(2, '在吗')], [], false],
  [
    'the guide wrote it before the customer did',
    [kept(1, '来了'), kept(2, '在吗'), kept(1, '好')],
    ['来了', '好'],
    false,
  ],
  ['it is the first one of all', [kept(1, '好')], [], true],
])('a message sent without an answer is looked up in the chat: %s', (_name, latest, known, there) =>
  expect(hasArrived(guideTexts(latest), known, '好')).toBe(there),
)

test('a refused message can be sent again by a tap, but not one that arrived without an answer', async () => {
  const latest = [kept(2, '在吗')]
  page = await openPage(address, {
    storage: signedIn,
    replies: {
      ...guideReplies,
      'MessageManagement/Get': () => ({ items: [...latest] }),
      [send]: refused('对方不是您的好友'),
    },
  })
  await page.type('输入消息', '您好')
  await page.tap('发送')
  expect(page.text()).toContain('没有发出')
  page.replies[send] = ({ fields }: Sent) => {
    latest.unshift(kept(1, (fields.chatMessagesInfos as { content: string }[])[0].content))
    return noConnection()
  }
  await page.tap('没有发出，再发一次')
  expect(page.text()).toContain('可能没有发出')
  await page.tap('可能没有发出，再发一次')
  await vi.waitFor(() => expect(page.text()).not.toContain('再发一次'))
  expect(contents()).toEqual(['您好', '您好'])
})

test.each([1, 11])(
  'earlier messages are shown only once, even after %i new ones have shifted their pages',
  async (count) => {
    const sentAt = (index: number) => `2026-12-25T02:00:${String(60 - index).padStart(2, '0')}Z`
    const all = Array.from({ length: 14 }, (_, index) => ({
      ...kept(2, `第${index + 1}条。`),
      createdTime: sentAt(index + 1),
    }))
    page = await openPage(address, {
      storage: signedIn,
      replies: {
        ...guideReplies,
        'MessageManagement/Get': ({ fields }: Sent) => ({
          items: all.slice(Number(fields.skipCount), Number(fields.skipCount) + 10),
        }),
        [send]: ({ fields }: Sent) => {
          const [{ content }] = fields.chatMessagesInfos as { content: string }[]
          all.unshift({ ...kept(1, content), createdTime: '2026-12-25T03:00:00Z' })
          return true
        },
      },
    })
    // The customer writes something, too, which isn't shown yet.
    for (let second = 0; second < count; second++)
      all.unshift({ ...kept(2, '还有吗'), createdTime: `2026-12-25T02:30:${10 + second}Z` })
    for (const text of ['有', '有的']) {
      await page.type('输入消息', text)
      await page.tap('发送')
    }
    await page.tap('更早的消息')
    const shown = page.text().match(/第\d+条/g)
    expect(shown).toEqual(Array.from({ length: 14 }, (_, index) => `第${14 - index}条`))
  },
)

test('earlier messages are shown once, even if one is sent or more are requested while they load', async () => {
  const all = Array.from({ length: 25 }, (_, index) => ({
    ...kept(2, `第${index + 1}条。`),
    createdTime: `2026-12-25T02:00:${59 - index}Z`,
  }))
  let arrive = () => {}
  const arrival = new Promise<void>((resolve) => (arrive = resolve))
  page = await openPage(address, {
    storage: signedIn,
    replies: {
      ...guideReplies,
      'MessageManagement/Get': async ({ fields }: Sent) => {
        const items = all.slice(Number(fields.skipCount), Number(fields.skipCount) + 10)
        if (Number(fields.skipCount) === 10) await arrival
        return { items }
      },
      [send]: () => all.unshift({ ...kept(1, '有'), createdTime: '2026-12-25T03:00:00Z' }),
    },
  })
  const earlier = page.find('更早的消息')
  earlier.click()
  earlier.click()
  await page.type('输入消息', '有')
  await page.tap('发送')
  arrive()
  await page.settle()
  await page.tap('更早的消息')
  expect(page.text().match(/第\d+条/g)).toEqual(Array.from({ length: 25 }, (_, index) => `第${25 - index}条`))
})

test('a message passed on by another page is sent once, and text in an address isn’t sent', async () => {
  const replies = { ...guideReplies, 'MessageManagement/Get': { items: [] }, [send]: true }
  page = await openPage(`${address}&content=%E4%BD%A0%E5%A5%BD&wordsBook=true`, { storage: signedIn, replies })
  expect(contents()).toEqual([])
  page.close()
  page = await openPage(address, { storage: signedIn, replies, handed: { kind: 'text', text: '新款到店' } })
  await vi.waitFor(() => expect(contents()).toEqual(['新款到店']))
})

test('a message waits for its chat to load, isn’t taken for an older one, and leaving asks first', async () => {
  const latest = [kept(1, '您好')]
  page = await openPage(address, {
    storage: signedIn,
    replies: { ...guideReplies, 'MessageManagement/Get': refused('服务忙'), [send]: noConnection() },
  })
  await page.type('输入消息', '您好')
  await page.tap('发送')
  // The conversation hasn't loaded yet, so the message waits.
  expect(contents()).toEqual([])
  page.replies['MessageManagement/Get'] = () => ({ items: [...latest] })
  await page.tap('没有发出，再发一次')
  expect(page.text()).toContain('可能没有发出')
  await page.tap('可能没有发出，再发一次')
  // The message may still be on its way.
  expect(contents()).toEqual(['您好'])
  vi.useFakeTimers({ now: Date.now() + 121_000, toFake: ['Date'] })
  await page.tap('可能没有发出，再发一次')
  vi.useRealTimers()
  expect(contents()).toEqual(['您好', '您好'])
  void page.stack.mayClear()
  await page.settle()
  expect(page.text()).toContain('有消息还没有发出')
})

test('a message without an answer and an unfinished text survive a reload', async () => {
  const options = {
    storage: signedIn,
    replies: { ...guideReplies, 'MessageManagement/Get': { items: [] }, [send]: noConnection() },
  }
  page = await openPage(address, options)
  await page.type('输入消息', '您好')
  await page.tap('发送')
  await page.type('输入消息', '周末')
  window.dispatchEvent(new Event('pagehide'))
  const left = ['typed:', 'typed:words '].map((name) => `${name}${page.stack.top!.address}`)
  const kept = Object.fromEntries(['windowName', ...left].map((name) => [name, storage.get(name)]))
  page.close()
  page = await openPage(address, { ...options, storage: { ...signedIn, ...kept } })
  await vi.waitFor(() => expect(page.text()).toContain('可能没有发出，再发一次'))
  expect([page.text().includes('您好'), (page.find('输入消息') as HTMLInputElement).value]).toEqual([true, '周末'])
})
