import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { definePages, registerPages, storage as device } from '@/platform'
import { openPage, storeUser } from '#test/openPage'
import { storage } from '#test/storage'
import { newDisk } from '#test/valuesDisk'
import { useTyped } from './typed'

const disk = newDisk()
beforeAll(() => device.ready())

/** The customer of the page, who isn't known when it begins. */
const customer = ref<string>()
const text = ref('')
let typed: ReturnType<typeof useTyped<string>>
const page = defineComponent(() => {
  text.value = ''
  customer.value = undefined
  typed = useTyped({ about: () => customer.value, held: () => text.value || undefined, question: false })
  return () => h('i')
})
registerPages(definePages('pages/typedTest', { note: { load: () => Promise.resolve({ default: page }) } }))

let open: Awaited<ReturnType<typeof openPage>>
afterEach(() => open.close())
const names = ['A', 'B', 'new', '57'].map((about) => `typed:${about} pages/typedTest/note`)
const kept = () => Object.fromEntries(names.map((name) => [name, storage.get(name)]))
/** The page in a window that comes after another one, which the system has ended. */
async function inNextWindow() {
  window.dispatchEvent(new Event('pagehide'))
  const left = kept()
  open?.close()
  open = await openPage('pages/typedTest/note', { storage: left })
}
/** What the page receives if the user accepts the entries that are offered. */
async function resumed() {
  const answer = typed.resume()
  let isAnswered = false
  void answer.then(() => (isAnswered = true))
  await vi.waitFor(() => expect(isAnswered || open.text().includes('继续填写')).toBe(true))
  if (open.text().includes('继续填写')) await open.tap('继续填写')
  return answer
}

test('unsaved input for one customer is offered again for that customer, and for no other', async () => {
  open = await openPage('pages/typedTest/note')
  customer.value = 'A'
  text.value = 'leave it at the door'
  await inNextWindow()
  expect(await resumed()).toBeUndefined()
  customer.value = 'B'
  expect(await resumed()).toBeUndefined()
  customer.value = 'A'
  expect(await resumed()).toBe('leave it at the door')
})

test("unsaved input of one shop isn't offered in another, and is offered again in the first", async () => {
  const inShop = async (id: number, left = {}) => {
    open?.close()
    open = await openPage('pages/typedTest/note', { user: storeUser, storage: { ...left, CurrentShop: { id } } })
    customer.value = 'A'
  }
  // Earlier versions didn't say for which shop it was.
  await inShop(11, { 'typed:A pages/typedTest/note': { held: 'two boxes', window: 'w', at: 0 } })
  expect(await resumed()).toBe('two boxes')
  text.value = 'three boxes'
  await open.settle()
  window.dispatchEvent(new Event('pagehide'))
  const name = 'typed:A pages/typedTest/note'
  const left = () => Object.fromEntries([name, `${name} shop 11`].map((one) => [one, storage.get(one)]))
  await inShop(12, left())
  expect(await resumed()).toBeUndefined()
  text.value = 'four boxes'
  window.dispatchEvent(new Event('pagehide'))
  await inShop(11, left())
  expect(await resumed()).toBe('three boxes')
})

test('input typed on a new record stays with it when the record gets its number', async () => {
  open = await openPage('pages/typedTest/note')
  customer.value = 'new'
  text.value = 'fragile'
  window.dispatchEvent(new Event('pagehide'))
  customer.value = '57'
  await inNextWindow()
  customer.value = 'new'
  expect(await resumed()).toBeUndefined()
  customer.value = '57'
  expect(await resumed()).toBe('fragile')
})

test("input that another window has saved isn't offered again, but its newer input is", async () => {
  const name = 'typed:A pages/typedTest/note'
  const ofOther = (held: string, at: number) => ({ held, window: 'other', at })
  const openBeside = async () => {
    open?.close()
    open = await openPage('pages/typedTest/note', { storage: { [name]: ofOther('two boxes', 0) } })
    await vi.waitFor(() => expect(disk.rows.get(name)).toContain('two boxes'))
  }
  await openBeside()
  disk.rows.delete(name)
  customer.value = 'A'
  expect(await resumed()).toBeUndefined()

  await openBeside()
  disk.rows.set(name, JSON.stringify(ofOther('three bags', 1)))
  customer.value = 'A'
  expect(await resumed()).toBe('three bags')
})
