import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, nextTick, ref } from 'vue'
import { ServerError } from '@/api'
import { playBackEnd } from '#test/backEnd'
import AppBar from './AppBar.vue'
import AppChoice from './AppChoice.vue'
import AppField from './AppField.vue'
import AppList from './AppList.vue'
import AppPills from './AppPills.vue'
import AppSearch from './AppSearch.vue'
import AppStepper from './AppStepper.vue'
import { scanGuard } from './scanGuard'
import { pageKey } from '@/platform/pages/shown'
import { usePagedList } from './usePagedList'

beforeEach(() => void playBackEnd({ 'Language/GetLanguageTextsOfModule': {} }))
afterEach(() => void vi.useRealTimers())

function stepper(value: number, props: object = {}, take = (next: number, set: (value: number) => void) => set(next)) {
  const quantity = ref(value)
  const screen = mount(AppStepper, {
    props: { modelValue: value, 'onUpdate:modelValue': (next: number) => take(next, set), ...props },
    attachTo: document.body,
  })
  function set(next: number) {
    quantity.value = next
    void screen.setProps({ modelValue: next })
  }
  const input = screen.get('input')
  return {
    quantity,
    input,
    shown: () => input.element.value,
    tap: (label: string) => screen.get(`[aria-label="${label}"]`).trigger('click'),
    async type(...texts: string[]) {
      await input.trigger('focus')
      for (const text of texts) await input.setValue(text)
      await input.trigger('blur')
    },
  }
}

test('a search uses the field that the page has chosen since, and a new field clears its text', async () => {
  const searchAddArray = [1, 2, 3].map((value) => ({ value, text: `kind ${value}` }))
  const asked: unknown[] = []
  const screen = mount(AppSearch, {
    props: {
      searchAddArray,
      searchAddDefaultValue: 1,
      modelValue: '牛仔',
      onChangeSearch: (kind: unknown) => asked.push(kind),
      'onUpdate:modelValue': (text: string) => asked.push(text),
    },
  })
  await screen.setProps({ searchAddDefaultValue: 3 })
  expect(screen.text()).toContain('kind 3')
  screen.findComponent(AppChoice).vm.$emit('update:modelValue', 2)
  expect(asked).toEqual([2, ''])
})

test('a stepper counts every fast tap, also while the page is slow', async () => {
  vi.useFakeTimers()
  const { tap, quantity, shown } = stepper(3, { max: 6 }, (next, set) => setTimeout(() => set(next), 200))
  for (let taps = 0; taps < 5; taps++) {
    await tap('增加')
    vi.advanceTimersByTime(90)
  }
  vi.runAllTimers()
  expect([quantity.value, shown()]).toEqual([6, '6'])
})

test('taps on a stepper change the number by its step, up to the suggested limit', async () => {
  const { tap, quantity } = stepper(4, { step: 0.5, plusMax: 5 })
  for (let taps = 0; taps < 4; taps++) await tap('增加')
  expect(quantity.value).toBe(5)
})

test('a stepper shows the old number again when the page refuses the new one', async () => {
  vi.useFakeTimers()
  const { tap, shown } = stepper(3, {}, () => {})
  await tap('增加')
  expect(shown()).toBe('4')
  vi.runAllTimers()
  await nextTick()
  expect(shown()).toBe('3')
})

test.each([
  ['digits only, up to the largest', {}, ['1a2'], 12],
  ['more than there is', { max: 50 }, ['80'], 50],
  ['less than the least, once the typing ends', { min: 5 }, ['1', '12'], 12],
  ['too little', { min: 5 }, ['2'], 5],
  ['an emptied field keeps its number', {}, ['1', ''], 10],
  ['decimals', { decimalLen: 2 }, ['1.239'], 1.23],
])('a stepper corrects a typed number as its limits require (%s)', async (_case, props, texts, result) => {
  const { type, quantity } = stepper(10, props)
  await type(...texts)
  expect(quantity.value).toBe(result)
})

test('typing 3.5 into a stepper for whole numbers gives 3, not 35', async () => {
  const { input, quantity, shown } = stepper(10)
  await input.trigger('focus')
  await input.setValue('3')
  for (const key of ['.', '5']) await input.setValue(shown() + key)
  await input.trigger('blur')
  expect([quantity.value, shown()]).toEqual([3, '3'])
})

test.each([
  ['as it was', [], 10],
  ['as it was typed just before', ['0'], 0],
])('a code scanned into a quantity field leaves the quantity %s', async (_case, typed, result) => {
  const { input, quantity } = stepper(10)
  await input.trigger('focus')
  for (const text of typed) await input.setValue(text)
  // A key that writes nothing, and is no part of the code.
  for (const type of ['keydown', 'keyup']) await input.trigger(type, { key: 'Shift' })
  await new Promise((resolve) => setTimeout(resolve, 120))
  for (const key of '6901234500109') await input.setValue(input.element.value + key)
  await input.trigger('blur')
  expect(quantity.value).toBe(result)
})

test('a quantity typed before a scanned code stays, even if a slow device delivers both at once', async () => {
  const { input, quantity } = stepper(10)
  await input.trigger('focus')
  input.element.value = ''
  let time = 5000
  for (const [keys, pause] of [
    ['12', 200],
    ['6901234500109', 10],
  ] as const) {
    time += 700
    for (const key of keys) {
      const press = new KeyboardEvent('keydown', { key, bubbles: true })
      Object.defineProperty(press, 'timeStamp', { value: (time += pause) })
      input.element.dispatchEvent(press)
      await input.setValue(input.element.value + key)
    }
  }
  await input.trigger('blur')
  expect(quantity.value).toBe(12)
})

test('each tap into a quantity selects all of it, so that the next digits replace it', async () => {
  const { element } = stepper(12).input
  element.focus()
  element.setSelectionRange(2, 2)
  element.click()
  expect([element.selectionStart, element.selectionEnd]).toEqual([0, 2])
})

test.each([
  ['a scanner on a busy device', [63, 20, 58, 50, 22, 17, 4], true],
  ['quick fingers', [80, 60, 70, 60, 80, 60, 70], false],
])('a number field recognises %s by %j ms between the keys', (_case, gaps, isScan) => {
  const keys = scanGuard<number>()
  const press = (timeStamp: number, now: number) => keys({ target: document, timeStamp } as unknown as Event, now)
  let time = 5000
  press(time, 12)
  const last = gaps.map((gap) => press((time += gap), 6)).at(-1)
  expect(last).toMatchObject({ isScan, before: 12 })
})

function search(props: Record<string, unknown> = {}) {
  const screen = mount(AppSearch, { props, attachTo: document.body })
  const input = screen.get('input')
  return { screen, input, heard: (event: string) => screen.emitted(event)?.map(([value]) => value) }
}

test('a search is sent without surrounding blanks, and only when the user submits it', async () => {
  const { screen, input, heard } = search({ ishandleQueryFocus: true })
  input.element.focus()
  await input.setValue('  DB2026 ')
  expect(heard('update:modelValue')).toBeUndefined()
  await screen.trigger('submit')
  expect([heard('update:modelValue'), heard('handleQuery')]).toEqual([['DB2026'], ['DB2026']])
  expect(document.activeElement).toBe(input.element)
  // The next input replaces the selected text.
  expect([input.element.selectionStart, input.element.selectionEnd]).toEqual([0, 6])
  await input.setValue('   ')
  await screen.trigger('submit')
  expect(heard('handleQuery')).toEqual(['DB2026', ''])
})

test('a scanned code replaces the text in a search, but typed text is added to it', async () => {
  const { screen, input, heard } = search()
  let time = 5000
  // The text comes all at once, as after the device has hung.
  async function keysOf(text: string, pause: number) {
    time += 1000
    for (const key of text) {
      const press = new KeyboardEvent('keydown', { key })
      Object.defineProperty(press, 'timeStamp', { value: (time += pause) })
      input.element.dispatchEvent(press)
      await input.setValue(input.element.value + key)
    }
    await screen.trigger('submit')
    await screen.trigger('submit')
  }
  await input.setValue('大衣')
  for (const code of ['6901234500109', '69012', '6901234500109']) await keysOf(code, 20)
  expect(new Set(heard('handleQuery'))).toEqual(new Set(['6901234500109', '69012']))
  await input.setValue('138')
  await keysOf('00138000', 150)
  expect(heard('handleQuery')!.at(-1)).toBe('13800138000')
})

const code = '6901234500109'
test.each([
  [
    'a scanner’s code goes to the page beside it',
    5,
    [...code].map((_, at) => `大衣${code.slice(0, at + 1)}`),
    [code],
    '大衣',
  ],
  ['a number is searched for that is typed by hand', 150, [...code].map((_, at) => code.slice(0, at + 1)), [], code],
  [
    'so is what a held delete key leaves',
    30,
    ['大衣 XXXL', '大衣 XXX', '大衣 XX', '大衣 X', '大衣 ', '大衣'],
    [],
    '大衣',
  ],
])('in a search that passes its scans to another page, %s', async (_case, pause, texts, taken, left) => {
  const takeScan = vi.fn()
  const { screen, input, heard } = search({ takeScan })
  for (const [at, text] of texts.entries()) {
    const press = new KeyboardEvent('keydown')
    Object.defineProperty(press, 'timeStamp', { value: 5000 + at * pause })
    input.element.dispatchEvent(press)
    const isShorter = text.length < input.element.value.length
    input.element.value = text
    await input.trigger('input', { inputType: isShorter ? 'deleteContentBackward' : 'insertText' })
  }
  await screen.trigger('submit')
  expect([takeScan.mock.calls.flat(), heard('handleQuery') ?? [], input.element.value]).toEqual([
    taken,
    taken.length ? [] : [left],
    left,
  ])
})

test('changing the searched field clears the text first', async () => {
  const searchAddArray = [
    { value: 1, text: '条码' },
    { value: 2, text: '商品' },
  ]
  const { screen, input, heard } = search({ searchAddArray, searchAddDefaultValue: 2 })
  await input.setValue('690')
  const kind = screen.get('[aria-label="搜索方式"]')
  expect(kind.text()).toBe('商品')
  await kind.trigger('click')
  const [barcode] = document.querySelectorAll<HTMLElement>('.choices button')
  barcode.click()
  await nextTick()
  expect([input.element.value, heard('changeSearch')]).toEqual(['', [1]])
})

test("a row of choices scrolls to the one that is clicked, because a mouse can't scroll it", async () => {
  const rows = [...'abcdef'].map((text, value) => ({ value, text }))
  const row = mount(AppPills<number>, { props: { rows, modelValue: 0 } })
  const sizes = (element: Element, offsetLeft: number, width: number) =>
    Object.defineProperties(element, {
      offsetLeft: { value: offsetLeft },
      offsetWidth: { value: width },
      clientWidth: { value: width },
    })
  sizes(row.element, 0, 300)
  row.findAll('button').forEach(({ element }, index) => sizes(element, index * 100, 100))
  await row.findAll('button')[2].trigger('click')
  expect(row.element.scrollLeft).toBe(100)
})

test('a list distinguishes empty from failed, and loads more by itself only after a success', async () => {
  const fetch = vi
    .fn(async () => ({ items: [] as string[], totalCount: 0 }))
    .mockRejectedValueOnce(new ServerError('忙'))
  const screen = mount(
    defineComponent(() => {
      const list = usePagedList({ fetch })
      void list.refresh()
      return () => h(AppList, { list }, { default: ({ row }: { row: unknown }) => row })
    }),
    { global: { provide: { [pageKey as symbol]: { definition: { style: {} }, stack: { pages: [] } } } } },
  )
  await flushPromises()
  expect(screen.text()).toBe('忙重试返回')
  await screen.get('.app-list').trigger('scroll')
  expect(fetch).toHaveBeenCalledTimes(1)
  await screen.get('button').trigger('click')
  await flushPromises()
  expect(screen.text()).toBe('暂无数据~')
})

test.each([
  [0, '0', '1', '100'],
  [30, '0.1667', '0.8333', '100'],
  [90, '0.5', '0.5', '90'],
  [400, '1', '0', '90'],
])('the bar of a page fades in when the page scrolls (%s px down)', async (scrollTop, main, clear, level) => {
  const screen = mount(
    defineComponent(
      () => () => h('div', [h(AppBar, { type: 'transparentFixed', title: '我的' }), h('main', { class: 'page-body' })]),
    ),
    { attachTo: document.body },
  )
  const body = screen.get('main')
  body.element.scrollTop = scrollTop
  await body.trigger('scroll')
  const [above, bar] = screen.findAll('header').map(({ element }) => element.style)
  expect([Number(bar.opacity).toFixed(4), Number(above.opacity).toFixed(4), above.zIndex]).toEqual([
    Number(main).toFixed(4),
    Number(clear).toFixed(4),
    level,
  ])
  screen.unmount()
})

test('a field shows its limit when its text comes near', () => {
  const shown = (length: number, maxlength: number) =>
    mount(AppField, { props: { label: '备注', modelValue: '字'.repeat(length) }, attrs: { maxlength } })
      .find('.text-count')
      .exists()
  expect([shown(10, 200), shown(200, 200), shown(11, 11)]).toEqual([false, true, false])
})

/** Types key by key into a field whose page stores a number, or nothing for 0. */
async function typeAmount(before: number, keys: string, number = {}, more = {}) {
  const amount = ref(before)
  const Page = () =>
    h(AppField, {
      label: '金额',
      number: { min: 0, ...number },
      modelValue: amount.value || '',
      'onUpdate:modelValue': (value) => void (amount.value = Number(value)),
      ...more,
    })
  const input = mount(Page).get('input')
  for (const key of keys) await input.setValue(input.element.value + key)
  await input.trigger('blur')
  return [amount.value, input.element.value]
}

test.each([
  ['0.05', { decimalLen: 2 }, 0.05],
  ['1.05', { decimalLen: 2 }, 1.05],
  ['.75', { decimalLen: 2 }, 0.75],
  ['2.5', {}, 2],
])('the keys %s in a number field with %o give %d', async (keys, number, result) => {
  expect(await typeAmount(0, keys, number)).toEqual([result, String(result)])
})

test.each([
  ['an amount is typed anew', {}, [0, 3]],
  ['a phone number is corrected', { type: 'tel' }, [3, 3]],
])('a focused field selects an amount, but not a phone number (%s)', async (_case, attrs, selected) => {
  const field = mount(AppField, { props: { label: '金额', modelValue: 100, number: {} }, attrs }).get('input')
  field.element.setSelectionRange(3, 3)
  await field.trigger('focus')
  expect([field.element.selectionStart, field.element.selectionEnd]).toEqual(selected)
})

test.each([
  ['that the field cleans', {}],
  ['that its page cleans', { number: undefined, inputmode: 'decimal' }],
])('a code scanned into an amount %s leaves it as it was', async (_case, more) => {
  const rule = { max: 99_999_999, decimalLen: 2 }
  expect(await typeAmount(104.5, '6901234500109', rule, more)).toEqual([104.5, '104.5'])
})

test('a row added at the top of a list renders only itself, unless the rows show their place', async () => {
  const rendered: unknown[] = []
  const list = ref(['b', 'c'])
  function slotsOf(draw: (part: { row: unknown; index: number }) => string) {
    const slots = {
      default(part: { row: unknown; index: number }) {
        rendered.push(part.row)
        return [h('i', draw(part))]
      },
    }
    // Marks the slots as stable, as a compiled template does.
    return Object.assign(slots, { _: 1 }) as typeof slots
  }
  const [named, numbered] = [slotsOf(({ row }) => `${row}`), slotsOf(({ row, index }) => `${index + 1}${row}`)]
  const props = () => ({ list: list.value, rowKey: String })
  const screen = mount(defineComponent(() => () => [h(AppList, props(), named), h(AppList, props(), numbered)]))
  rendered.length = 0
  list.value = ['a', 'b', 'c']
  await nextTick()
  expect(screen.findAll('i').map((part) => part.text())).toEqual(['a', 'b', 'c', '1a', '2b', '3c'])
  expect(rendered.join('')).toBe('aabc')
})
