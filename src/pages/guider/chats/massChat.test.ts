import { afterEach, expect, test } from 'vitest'
import { noConnection, openPage, refused } from '#test/openPage'
import { writtenItem } from './messages'
import './MassChatPage.vue'

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page?.close())

const send = 'GuiderV2BatchSend/BatchSendCommon'
const audience = {
  isMember: true,
  total: 2,
  users: [
    { memberId: 7, customerId: 71 },
    { memberId: 0, customerId: 72, openId: 'o72', unionId: 'u72' },
  ],
  isSpeical: false,
  exceptUsers: [],
}
const open = (handed: object | undefined, reply: unknown) =>
  openPage('/pages/guider/masChat/masChat?users=1,2&content=x', {
    storage: { Authorization: 'C', guiderMess: { employeeId: 1002 } },
    handed,
    replies: {
      'GuiderV2Login/GetModulesTree': [{ moduleCode: 'guider' }],
      'GuiderV2Login/GetParaByCode': null,
      'GuiderV2BatchSend/GetAllLogs': { totalCount: 0, items: [] },
      [send]: reply,
    },
  })

test('a prepared message is sent only after a question, and shown once it has been accepted', async () => {
  const goods = {
    goods_commonid: '9',
    goods_name: 'H<b>大衣',
    goods_price: '99.00',
    goods_storage: 1,
    goods_image_url: 'https://a.test/H=1.jpg',
    goods_url: '',
  }
  page = await open({ audience, item: { kind: 'Goods', goods } }, true)
  expect(page.text()).toContain('发给 2 位客户？')
  expect(page.sent(send)).toEqual([])
  await page.tap('发送')
  expect(page.sent(send)).toMatchObject([
    {
      users: [{ memberId: 7 }, { openId: 'o72', unionId: 'u72' }],
      msgInfo: { contentTypeId: 2, contentKeyId: '9', contentKeyExt: '9', data: JSON.stringify(goods) },
    },
  ])
  expect(document.querySelectorAll('.bubble')).toHaveLength(1)
  // Names and addresses are sent unchanged, and never parsed as HTML.
  expect(writtenItem({ kind: 'Goods', goods }).content).toContain('H&#60;b&#62;大衣')
})

test('a refused text returns to the field; one without an answer doesn’t, and isn’t sent again', async () => {
  page = await open({ audience }, refused('今天已经群发过了'))
  await page.type('输入消息', '周末见')
  await page.tap('发送')
  await page.tap('发送')
  expect(page.text()).toContain('今天已经群发过了')
  await page.tap('确定')
  expect((page.find('输入消息') as HTMLInputElement).value).toBe('周末见')
  page.replies[send] = noConnection()
  await page.tap('发送')
  await page.tap('发送')
  await page.tap('查看群发记录')
  await page.stack.back()
  await page.settle()
  expect(page.text()).toContain('可能已经发出')
  expect((page.find('输入消息') as HTMLInputElement).value).toBe('')
})

test('a phrase that the guide decides not to send stays in the field, where it can be changed', async () => {
  page = await open({ audience }, true)
  await page.tap('更多', '话术')
  sessionStorage.setItem('dataQYWord', JSON.stringify({ id: 3, text: '新款到店，欢迎来试' }))
  await page.stack.back()
  await page.settle()
  await page.tap('取消')
  expect((page.find('输入消息') as HTMLInputElement).value).toBe('新款到店，欢迎来试')
  expect(page.sent(send)).toEqual([])
})

test('choosing goods for a chat keeps those of the message to many customers open below it', async () => {
  page = await open({ audience }, true)
  sessionStorage.setItem('dataQYgoods', '{"goods_commonid":"9"}')
  await page.tap('更多', '商品')
  expect(sessionStorage.getItem('dataQYgoods')).toBeNull()
  await page.stack.back()
  await page.settle()
  expect(sessionStorage.getItem('dataQYgoods')).toContain('"9"')
})

test('recipients in an address are ignored, and the guide must choose them again', async () => {
  page = await open(undefined, true)
  expect(page.text()).toContain('请重新选择收件人')
})
