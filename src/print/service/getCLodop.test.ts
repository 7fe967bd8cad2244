import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openDialogs } from '@/platform/feedback/dialogs'
import { inChinese } from '@/platform'
import { shownToast } from '@/platform/feedback/toast'
import type { PrintTask } from '../queue/task'
import { printOnPc } from '../receipts/POSPrinting'
import { PrintClient } from './PrintClient'
import { wire } from './wire'
import { storage } from '#test/storage'

/** Stands in for the network. Each PC receives what was sent to it once it is switched on. */
class FakeSocket extends EventTarget {
  static all: FakeSocket[] = []
  readyState = 0
  bufferedAmount = 0
  heard: string[] = []
  constructor(readonly url: string) {
    super()
    FakeSocket.all.push(this)
  }
  open() {
    this.readyState = 1
    this.dispatchEvent(new Event('open'))
  }
  send = (text: string) => this.heard.push(/content=(\w+)/.exec(text)?.[1] ?? text)
  answer = (data: string) => this.dispatchEvent(new MessageEvent('message', { data }))
  close() {
    this.readyState = 3
    this.dispatchEvent(new Event('close'))
  }
}

let client: PrintClient
beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  FakeSocket.all = []
  openDialogs.splice(0)
  shownToast.now = undefined
  client = new PrintClient()
  storage.set('wsHostURI', 'ws://one:8000/')
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

function print(content: string, answered?: (task: string, value: string | boolean) => void) {
  client.ADD_PRINT_TEXT(1, 2, 3, 4, content)
  return client.PRINT(answered)
}
const shown = () => openDialogs.map((dialog) => inChinese(dialog.content).split('\n')[0])

test('jobs wait for their PC in order, and go to the one that was set when they were printed', async () => {
  print('A')
  print('B')
  storage.set('wsHostURI', 'ws://two:8000/')
  print('C')
  const [one, two] = FakeSocket.all
  expect([one.heard, shownToast.now]).toEqual([[], undefined])
  two.open()
  one.open()
  print('D')
  await vi.advanceTimersByTimeAsync(0)
  expect([one.heard, two.heard, shownToast.now?.text]).toEqual([['A', 'B'], ['C', 'D'], '发送打印任务成功'])
})

test('a PC that is off is reported once and loses its jobs, and the next job tries again', async () => {
  print('A')
  print('B')
  await vi.advanceTimersByTimeAsync(2000)
  expect(shownToast.now?.text).toBe('正在连接打印电脑…')
  await vi.advanceTimersByTimeAsync(8000)
  expect([shown(), shownToast.now]).toEqual([['连接打印服务失败'], undefined])
  print('C')
  FakeSocket.all[1].open()
  await vi.advanceTimersByTimeAsync(0)
  expect(FakeSocket.all[1].heard).toEqual(['C'])
})

test('a print job whose connection breaks while it is sent is reported as failed', async () => {
  print('A')
  const [socket] = FakeSocket.all
  socket.bufferedAmount = 500
  socket.open()
  await vi.advanceTimersByTimeAsync(100)
  socket.close()
  await vi.advanceTimersByTimeAsync(100)
  expect([shown(), shownToast.now]).toEqual([['发送打印任务失败'], undefined])
})

test.each([
  ['the PC breaks off', (socket: FakeSocket) => socket.close(), ['打印服务没有回应']],
  ['the PC is silent', () => vi.advanceTimersByTime(15_000), ['打印服务没有回应']],
  [
    'an error comes in place of the answer',
    (socket: FakeSocket) => socket.answer('ErrorMS=缺纸'),
    ['打印服务报告错误：缺纸'],
  ],
  ['the PC answers', (socket: FakeSocket, task: string) => socket.answer(`${task}=1`), []],
])(
  'the user is told once if a sent print job failed, and not if it was printed: %s',
  async (_case, happens, messages) => {
    const first = print('A')
    const last = print('B')
    const [socket] = FakeSocket.all
    socket.open()
    socket.answer(`${first}=1`)
    happens(socket, last)
    await vi.advanceTimersByTimeAsync(200_000)
    expect(shown()).toEqual(messages)
    print('C')
    FakeSocket.all[1].open()
    expect([socket.heard, FakeSocket.all[1].heard]).toEqual([['A', 'B'], ['C']])
  },
)

test('a device that has slept for longer than a connection lasts prints by a new one', async () => {
  const first = print('A')
  const [socket] = FakeSocket.all
  socket.open()
  socket.answer(`${first}=1`)
  // The timers have stood still while the device slept.
  vi.setSystemTime(Date.now() + 600_000)
  print('B')
  FakeSocket.all[1].open()
  expect([socket.heard, FakeSocket.all[1].heard, shown()]).toEqual([['A'], ['B'], []])
})

test('each answer goes to its own print job, and only the first other one to the installed handler', () => {
  const heard: unknown[] = []
  const first = print('A', (_task, value) => heard.push(['A', value]))
  const second = print('B', (_task, value) => heard.push(['B', value]))
  client.On_Return = (task, value) => heard.push([task, value])
  client.On_Broadcast = (value) => heard.push(value)
  const [socket] = FakeSocket.all
  socket.open()
  for (const reply of [
    `${second}=2`,
    `${first}=FALSE`,
    '7=TRUE',
    '8=1',
    'BroadcastMS=paper',
    'nonsense',
    'ErrorMS=没有打印机',
  ])
    socket.answer(reply)
  expect(heard).toEqual([['B', '2'], ['A', false], ['7', true], 'paper'])
  expect(shown()).toEqual(['打印服务报告错误：没有打印机'])
})

test('no value of a bill can add an entry to a print job, and an empty job is complete', () => {
  const { DelimChar } = client
  client.PRINT_INITA(0, 0, 10, 10, `x${DelimChar}act=writefiletext`)
  client.SET_PRINT_MODE('Double', true)
  expect(client.createPostDataString(wire.acts.print).split(DelimChar)).toEqual([
    'act=print',
    expect.stringContaining('browseurl='),
    'top=0',
    'left=0',
    'width=10',
    'height=10',
    'printtask=xact=writefiletext',
    'double=true',
    'printmodenames=;double',
    'itemcount=0',
    'count_itemstylenames=',
    '',
  ])
})

test('all receipts for a PC that is off fail together, and none for another PC does', async () => {
  const ends: string[] = []
  for (const ip of ['off', 'off', 'on']) {
    const paper = { kind: 'page', template: 'LODOP.ADD_PRINT_TEXT(10,0,100,20,"小票");', values: {}, receipt: 'order' }
    void printOnPc({ paper, copies: 1, ip } as PrintTask).catch(() => ends.push(ip))
  }
  await vi.advanceTimersByTimeAsync(100)
  FakeSocket.all.find(({ url }) => url.includes('on:'))!.open()
  await vi.advanceTimersByTimeAsync(12_000)
  expect([ends, shown()]).toEqual([['off', 'off'], []])
})

test("a second answer to one print job doesn't end another job", async () => {
  const heard: string[] = []
  const [first, second] = ['A', 'B'].map((name) =>
    print(name, (_task, value) => heard.push(`${name} ${String(value)}`)),
  )
  const [socket] = FakeSocket.all
  socket.open()
  for (const answer of [`${first}=1`, `${first}=2`, `${second}=0`]) socket.answer(answer)
  expect(heard).toEqual(['A 1', 'B 0'])
})

test('answers that the service numbers by itself go to the jobs in their order', async () => {
  const heard: string[] = []
  for (const name of ['A', 'B']) print(name, (_task, value) => heard.push(`${name} ${String(value)}`))
  const [socket] = FakeSocket.all
  socket.open()
  socket.answer('7=1')
  socket.answer('8=0')
  await vi.advanceTimersByTimeAsync(30_000)
  expect([heard, shown()]).toEqual([['A 1', 'B 0'], []])
})
