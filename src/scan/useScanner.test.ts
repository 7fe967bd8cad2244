import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, ref, shallowRef } from 'vue'
import { ReportedError, ServerError } from '@/api'
import { AppSearch, AppSheet, SplitView } from '@/components'
import { definePages, dialogs, events, registerPages, usePage, withLoading } from '@/platform'
import { plugInLoudspeaker } from '#test/loudspeaker'
import { openPage } from '#test/openPage'
import { scanKeys } from '#test/scanKeys'
import { storage } from '#test/storage'
import { startScanInputs } from './inputs'
import { keptCodes } from './keptCodes'
import LastAnswer from './LastAnswer.vue'
import OpenCodes from './OpenCodes.vue'
import * as sounds from './sounds'
import { answerFound } from './scanFeedback'
import { typeCode } from './typeCode'
import type { CodeAnswer } from './useCodes'
import { useScanner } from './useScanner'

let scanned: string[]
let scanner: ReturnType<typeof useScanner>
/** The look-up of the code "slow" waits for this. */
let network: Promise<void> | undefined
let broadcast: (extras: { scannerdata: string }) => void

const hasSheet = ref(false)
const paysByCard = ref(false)
/** A sheet that takes codes itself. */
const cardSheet = defineComponent(() => {
  useScanner(({ code }) => void scanned.push(`${code} card`))
  return () => h(AppSheet, { open: true, title: '礼品卡' }, () => h(AppSearch, { placeholder: '卡号' }))
})
const counting = defineComponent(() => {
  const { onLeave } = usePage()
  onLeave(() => dialogs.confirm({ content: '清空？', confirmText: '清空' }))
  scanner = useScanner(async ({ code, source }) => {
    if (code === 'slow') await network
    if (code === 'bad') throw new ServerError('条码不存在')
    scanned.push(`${code} ${source}`)
  })
  onLeave(scanner.mayLeave)
  return () => [
    h(AppSearch, { placeholder: '券号' }),
    h('input', { placeholder: '备注' }),
    h('input', { placeholder: '数量', inputmode: 'numeric' }),
    h('button', '保存'),
    h(AppSheet, { open: hasSheet.value, title: '批次' }, () => '请选择'),
    paysByCard.value && h(cardSheet),
  ]
})
const audited = vi.fn()
const empty = defineComponent(() => () => h('button', { onClick: audited }, '审核'))
registerPages(
  definePages('test', {
    count: { load: async () => ({ default: counting }) },
    other: { load: async () => ({ default: empty }) },
  }),
)
window.nativeShell = {
  plugins: { BroadcastReceiver: { register: (_action: string, receive: typeof broadcast) => (broadcast = receive) } },
}
startScanInputs()

let page: Awaited<ReturnType<typeof openPage>>
const pause = (ms = 30) => new Promise((resolve) => setTimeout(resolve, ms))
const scan = async (code: string) => {
  await typeCode(code)
  await pause()
}
beforeEach(async () => {
  vi.spyOn(sounds, 'playErrorSound')
  scanned = []
  page = await openPage('test/count')
  await pause()
})
afterEach(() => page.close())

test('codes from every input reach the page in one queue', async () => {
  await typeCode('Ab12')
  broadcast({ scannerdata: '6901\n' })
  broadcast({ scannerdata: '6901\n' })
  broadcast({ scannerdata: '6902' })
  window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code: ' 6903 ' } }))
  scanner.pushScanCode('  ')
  scanner.pushScanCode('\u001d6904', 'RFID')
  await scanner.settled()
  expect(scanned).toEqual([
    'Ab12 HID_KEYBOARD',
    '6901 PDA_BROADCAST',
    '6902 PDA_BROADCAST',
    '6903 NATIVE_EVENT',
    '6904 RFID',
  ])
})

test('a refused scan is shown with its reason, and the next one follows', async () => {
  await scan('bad')
  expect([scanner.scanFeedback.type, scanner.scanFeedback.message]).toEqual(['error', '条码不存在'])
  expect(page.text()).toContain('条码不存在')
  await scan('good')
  expect(scanned).toEqual(['good HID_KEYBOARD'])
})

test.each([
  ['with rows', [7], undefined, 30],
  ['without rows', [], undefined, 400],
  ['without an answer, below which the last rows stay', [7], new Error('offline'), 400],
])('a scan that searches a list %s is answered by this vibration', (_case, items, failed, pattern) => {
  const vibrate = vi.fn()
  Object.assign(navigator, { vibrate })
  answerFound({ items: ref(items), failed: ref(failed), loading: ref(false) })
  expect(vibrate).toHaveBeenCalledWith([pattern])
})

test('typing into a field doesn’t produce codes, and afterwards the scanner works again', async () => {
  const field = page.find('备注')
  field.focus()
  await scan('123')
  expect(scanned).toEqual([])
  field.blur()
  await pause()
  expect(document.activeElement?.className).toBe('scan-anchor')
  await scan('456')
  expect(scanned).toEqual(['456 HID_KEYBOARD'])
})

test.each([
  ['page', '券号', '222 HID_KEYBOARD'],
  ['sheet', '卡号', '222 card'],
])(
  'after a search in a %s the next code goes to its scanner, and not into the search field',
  async (where, name, taken) => {
    paysByCard.value = where === 'sheet'
    await pause()
    const field = page.find(name) as HTMLInputElement
    field.focus()
    field.value = '111'
    field.form!.requestSubmit()
    await pause()
    await scan('222')
    expect([scanned, field.value]).toEqual([[taken], '111'])
    paysByCard.value = false
  },
)

const list = defineComponent(() => () => h(SplitView, () => h(AppSearch, { placeholder: '单号' })))
registerPages(definePages('test', { list: { load: async () => ({ default: list }) } }))
test.each([
  ['a list', ''],
  ['a list that covers another one', 'test/list'],
])('after a search in %s the scan page beside it gets the next code', async (_list, covering) => {
  await page.stack.open('test/list')
  const { panes } = page.stack.top!
  await panes.get('right')!.open('test/count')
  if (covering) await panes.get('left')!.open(covering)
  await pause()
  page.find('单号').focus()
  await scanKeys('111')
  await scan('222')
  expect([scanned, (page.find('单号') as HTMLInputElement).value]).toEqual([['222 HID_KEYBOARD'], '111'])
})

test('a quantity field refuses a code aloud if its page takes none, and a digit field takes it', async () => {
  const bill = defineComponent(() => () => [
    h('label', { class: 'stepper' }, h('input', { placeholder: '件数', inputmode: 'numeric' })),
    h('input', { placeholder: '手机号', inputmode: 'numeric' }),
  ])
  registerPages(definePages('test', { bill: { load: async () => ({ default: bill }) } }))
  await page.stack.open('test/bill')
  await pause()
  for (const [name, times] of [
    ['手机号', 0],
    ['件数', 1],
  ] as const) {
    page.find(name).focus()
    await scan('13800138000')
    expect(sounds.playErrorSound).toHaveBeenCalledTimes(times)
  }
  // A number that was typed quickly isn't a code, so its Enter still moves to the next size.
  const enter = vi.fn()
  page.find('件数').addEventListener('keydown', ({ key }) => key === 'Enter' && enter())
  await scan('12')
  expect([enter.mock.calls.length, vi.mocked(sounds.playErrorSound).mock.calls.length]).toEqual([1, 1])
})

test('a code scanned into a quantity field counts, and the field keeps its number', async () => {
  page.find('数量').focus()
  await scan('123')
  expect([scanned, document.activeElement?.className]).toEqual([['123 HID_KEYBOARD'], 'scan-anchor'])

  const field = page.find('数量')
  for (const [hidden, code] of [
    // With the soft keyboard open only the text shows which key it was.
    [() => ({ key: 'Unidentified' }), 'AB4'],
    // On a PC the key event also names the key, which must not count twice.
    [(letter: string) => ({ key: 'Process', code: `Key${letter}`, shiftKey: true }), 'ABC'],
  ] as const) {
    field.focus()
    // The device has hung, so the text of a digit that was typed long ago arrives only now.
    let time = performance.now() - 1000
    const press = (key: KeyboardEventInit) => {
      const event = new KeyboardEvent('keydown', { ...key, bubbles: true })
      Object.defineProperty(event, 'timeStamp', { value: (time += 10) })
      field.dispatchEvent(event)
    }
    for (const data of `7${code}`) {
      press(hidden(data))
      field.dispatchEvent(new InputEvent('input', { data, bubbles: true }))
      if (data === '7') time += 500
    }
    press({ key: 'Enter' })
    await pause()
    expect([scanned.at(-1), document.activeElement?.className]).toEqual([`${code} HID_KEYBOARD`, 'scan-anchor'])
  }
})

test('the scanner has the focus after a tap, and Tab goes on from the tapped button', async () => {
  const button = page.find('保存')
  const tab = () =>
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true, cancelable: true }))
  button.dispatchEvent(new Event('pointerdown', { bubbles: true }))
  button.focus()
  await pause()
  expect(document.activeElement?.className).toBe('scan-anchor')
  tab()
  await pause()
  expect(document.activeElement).toBe(button)
  button.dispatchEvent(new Event('pointerdown', { bubbles: true }))
  button.focus()
  await pause()
  await scan('123')
  expect([scanned, document.activeElement?.className]).toEqual([['123 HID_KEYBOARD'], 'scan-anchor'])
})

test('an open sheet has the focus, which returns to the scanner afterwards', async () => {
  for (const [open, inFocus] of [
    [true, '批次'],
    [false, '扫码枪输入'],
  ] as const) {
    hasSheet.value = open
    await pause()
    expect(document.activeElement?.getAttribute('aria-label')).toBe(inFocus)
    await scan(`${open}`)
  }
  // The page behind the sheet hasn't changed.
  expect([scanned, page.text().includes('请先关闭弹窗')]).toEqual([['false HID_KEYBOARD'], true])
})

test('the question about uncounted codes closes by itself once they have counted', async () => {
  let found = () => {}
  network = new Promise<void>((resolve) => (found = resolve))
  scanner.pushScanCode('slow')
  scanner.pushScanCode('next')
  const leaves = scanner.mayLeave()
  await vi.waitFor(() => expect(page.text()).toContain('还有 2 个条码没有查到'))
  found()
  expect(await leaves).toBe(true)
  expect([scanned.length, page.text().includes('没有查到')]).toEqual([2, false])
})

test.each([
  // The first code was already being counted.
  ['leaves', '清空', ['slow EXTERNAL']],
  ['stays at the next question', '取消', ['slow EXTERNAL', 'next EXTERNAL']],
])('codes that a user gives up are dropped only if the user then really leaves: %s', async (_case, answer, counted) => {
  let found = () => {}
  network = new Promise<void>((resolve) => (found = resolve))
  await page.stack.open('test/count')
  scanner.pushScanCode('slow')
  scanner.pushScanCode('next')
  const leaves = page.stack.back()
  await vi.waitFor(() => expect(page.text()).toContain('还有 2 个条码没有查到'))
  await page.tap('仍然离开')
  found()
  await page.tap(answer)
  expect(await leaves).toBe(answer === '清空')
  await pause()
  expect([scanned, page.text().includes('没有计入')]).toEqual([counted, false])
})

test('codes wait under a loading mask, and are refused aloud if their page closes meanwhile', async () => {
  for (const closes of [false, true]) {
    await page.stack.open('test/count')
    await pause()
    await withLoading('加载中', async () => {
      await scan(`${closes}`)
      expect(scanned).not.toContain(`${closes} HID_KEYBOARD`)
      if (closes) page.stack.end(page.stack.top!)
      await pause()
    })
    await pause()
  }
  expect([scanned, page.text().includes('1 个条码没有计入')]).toEqual([['false HID_KEYBOARD'], true])
  expect(sounds.playErrorSound).toHaveBeenCalledOnce()
})

test('while a dialog is open, a scan plays the error sound and neither answers the dialog nor counts', async () => {
  const answer = dialogs.confirm('清空全部？')
  await pause()
  await scan('111')
  expect([scanned, vi.mocked(sounds.playErrorSound).mock.calls.length]).toEqual([[], 1])
  expect(page.text()).toContain('提示框打开时不能扫码')
  await page.tap('取消')
  expect(await answer).toBe(false)
  await scan('222')
  expect(scanned).toEqual(['222 HID_KEYBOARD'])
})

test('codes scanned during the question about refused codes are asked about too, each once', async () => {
  await scan('bad')
  const goesOn = scanner.confirmRefused()
  await vi.waitFor(() => expect(page.text()).toContain('1 个条码没有计入 bad 条码不存在'))
  await scan('111')
  await page.tap('继续')
  await vi.waitFor(() => expect(page.text()).toContain('1 个条码没有计入 111'))
  await page.tap('继续')
  expect([await goesOn, await scanner.confirmRefused()]).toEqual([true, true])
})

test('a hidden page gets no codes, except from the camera page above it', async () => {
  await page.stack.open('test/other')
  await pause()
  page.find('审核').focus()
  await scan('111')
  expect([audited.mock.calls.length, vi.mocked(sounds.playErrorSound).mock.calls.length]).toEqual([0, 1])
  // The handheld has already beeped for the scan, so an error sound must follow.
  broadcast({ scannerdata: '222' })
  expect(sounds.playErrorSound).toHaveBeenCalledTimes(2)
  window.dispatchEvent(new CustomEvent('NativeScanEvent', { detail: { code: '333' } }))
  await pause()
  expect(page.text()).toContain('这里不能扫码')
  await page.stack.back()
  await pause()
  expect(document.activeElement?.className).toBe('scan-anchor')

  await scanner.openCamera()
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('pages/customScan/customScan'))
  events.emit('handleScan', { code: '333' })
  await vi.waitFor(() => expect(page.stack.top?.route).toBe('test/count'))
  await scan('444')
  expect(scanned).toEqual(['333 CAMERA_NATIVE', '444 HID_KEYBOARD'])
})

test('camera codes go to the scanner that opened the camera, and it pauses as that scanner wants', async () => {
  const cameras: Record<string, () => unknown> = {}
  const taken: string[] = []
  const two = defineComponent(() => {
    for (const cameraPause of ['stop', 'close'] as const)
      cameras[cameraPause] = useScanner(({ code }) => void taken.push(`${cameraPause} ${code}`), {
        cameraPause,
      }).openCamera
    return () => h('p', '付款')
  })
  registerPages(definePages('test', { two: { load: async () => ({ default: two }) } }))
  await page.stack.open('test/two')
  const went = vi.fn()
  events.on('doScan', went)
  const top = () => page.stack.top?.route
  for (const [opener, after] of [
    ['stop', 'pages/customScan/customScan'],
    ['close', 'test/two'],
  ]) {
    await cameras[opener]()
    events.emit('handleScan', { code: opener })
    await pause()
    expect([taken.pop(), taken.length, top()]).toEqual([`${opener} ${opener}`, 0, after])
    if (after !== 'test/two') await page.stack.back()
  }
  expect(went.mock.calls).toEqual([['stop']])
})

test('codes without an answer survive a reload, and refused ones stay until they are seen or count', async () => {
  let answer: (found: string) => void = () => {}
  const counted: string[] = []
  let desk: ReturnType<typeof useScanner<string>>
  const slow = defineComponent(() => {
    desk = useScanner<string>((_scan, found) => void counted.push(found), {
      storageName: 'test',
      lookUp: ({ code }) =>
        code === 'bad' ? Promise.reject(new ServerError('条码不存在')) : new Promise((resolve) => (answer = resolve)),
    })
    return () => h('p', '盘点')
  })
  registerPages(definePages('test', { slow: { load: async () => ({ default: slow }) } }))
  await page.stack.open('test/slow')
  await pause()
  await scan('bad')
  await scan('6905')
  const left = keptCodes.of('test').get()
  expect(left).toMatchObject({ waiting: [{ code: '6905' }], refused: [{ code: 'bad', reason: '条码不存在' }] })
  page.close()

  page = await openPage('test/slow', { storage: { 'codes:test': left } })
  await pause()
  answer('上衣')
  await desk!.settled()
  expect([counted, desk!.refused]).toMatchObject([['上衣'], [{ code: 'bad', reason: '条码不存在' }]])
  desk!.forget()
  await pause()
  expect(keptCodes.of('test').get()).toBeUndefined()
})

test('a code whose request was cut off with its window isn’t refused: the next window looks it up', async () => {
  const counted: string[] = []
  let end = (_error?: Error) => {}
  let desk: ReturnType<typeof useScanner>
  const dying = defineComponent(() => {
    desk = useScanner(({ code }) => void counted.push(code), {
      storageName: 'dying',
      lookUp: () => new Promise<void>((resolve, reject) => (end = (error) => (error ? reject(error) : resolve()))),
    })
    return () => h('p', '收货')
  })
  registerPages(definePages('test', { dying: { load: async () => ({ default: dying }) } }))
  await page.stack.open('test/dying')
  await pause()
  await scan('6905')
  window.dispatchEvent(new Event('beforeunload'))
  end(new ReportedError('网络连接异常！', 'unknown', 0))
  await pause()
  const left = storage.left()
  page.close()

  page = await openPage('test/dying', { storage: left })
  await pause()
  expect(desk!.refused).toEqual([])
  end()
  await desk!.settled()
  expect(counted).toEqual(['6905'])
})

test('of two equal codes one counts and the other stays refused until it is scanned again', async () => {
  const answers: ((isFound: boolean) => void)[] = []
  let desk: ReturnType<typeof useScanner>
  const twins = defineComponent(() => {
    desk = useScanner(() => {}, {
      antiRepeatWindow: 1,
      lookUp: () =>
        new Promise<void>((resolve, reject) =>
          answers.push((isFound) => (isFound ? resolve() : reject(new ServerError('网络连接异常')))),
        ),
    })
    return () => h('p', '收货')
  })
  registerPages(definePages('test', { twins: { load: async () => ({ default: twins }) } }))
  await page.stack.open('test/twins')
  await pause()
  await scan('6905')
  await scan('6905')
  answers[0](false)
  await pause()
  answers[1](true)
  await desk!.settled()
  expect(desk!.refused).toMatchObject([{ code: '6905' }])
  await scan('6905')
  answers[2](true)
  await desk!.settled()
  expect(desk!.refused).toEqual([])
})

test('repeated refusals of a code are shown with their number until the code counts', async () => {
  let isThere = false
  let desk: ReturnType<typeof useScanner>
  const packing = defineComponent(() => {
    desk = useScanner(
      () => {
        if (!isThere) throw new ServerError('网络连接异常')
      },
      { antiRepeatWindow: 1 },
    )
    return () => h(OpenCodes, { waiting: desk.waiting, refused: desk.refused })
  })
  registerPages(definePages('test', { packing: { load: async () => ({ default: packing }) } }))
  await page.stack.open('test/packing')
  await pause()
  for (const code of ['6905', '6905', '6906', '6905']) {
    await scan(code)
    await desk!.settled()
  }
  await page.tap('2 个条码没有计入')
  expect(page.text()).toContain('6905 3 次 网络连接异常 6906 网络连接异常')
  await page.tap('知道了')
  isThere = true
  await scan('6905')
  await desk!.settled()
  expect(desk!.refused).toMatchObject([{ code: '6906' }])
})

test("a new answer doesn't close the list of refused codes that the user is reading", async () => {
  const answer = shallowRef<CodeAnswer>()
  const refused = [{ code: '6905', reason: '不能超过数量', at: 1 }]
  const codes = { answer, waiting: [], refused, forget: vi.fn() }
  registerPages(
    definePages('test', {
      last: { load: async () => ({ default: defineComponent(() => () => h(LastAnswer, { codes })) }) },
    }),
  )
  await page.stack.open('test/last')
  await pause()
  await page.tap('1 个条码没有计入')
  answer.value = { title: '宽松牛仔长裤' }
  await pause()
  await page.tap('知道了')
  expect(codes.forget).toHaveBeenCalled()
})

// This must be the last test, because its sounds continue for a moment.
test('pieces that count together after a late answer are heard one by one, and so is a repeat', async () => {
  let find = () => {}
  let desk: ReturnType<typeof useScanner>
  const late = defineComponent(() => {
    desk = useScanner(() => desk.feedback('success'), {
      lookUp: ({ code }) => (code === '6901' ? new Promise<void>((resolve) => (find = resolve)) : undefined),
    })
    return () => h('p', '装箱')
  })
  registerPages(definePages('test', { late: { load: async () => ({ default: late }) } }))
  const played = plugInLoudspeaker()
  await page.stack.open('test/late')
  await pause()
  for (const [codes, heard] of [
    [
      ['6901', '6902', '6903'],
      ['success', 'success', 'success'],
    ],
    [
      ['6901', '6901'],
      ['error', 'success'],
    ],
  ]) {
    for (const code of codes) desk!.pushScanCode(code)
    await pause()
    find()
    await desk!.settled()
    const sounds = played.splice(0).map(([sound]) => sound)
    expect(sounds.filter((sound) => sound !== 'tick')).toEqual(heard)
  }
})
