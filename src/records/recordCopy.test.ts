import { afterEach, expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { definePages, registerPages } from '@/platform'
import { openPage } from '#test/openPage'
import { storage } from '#test/storage'
import { RecordPage, useRecordCopy, type RecordRow } from '.'

const header = { id: 57, stockName: '中心仓', remark: '', stamp: '1' }
type Header = typeof header
const rows: RecordRow<Header>[] = [
  { kind: 'text', label: ['stock', '仓库'], field: 'stockName' },
  { kind: 'text', label: ['remark', '备注'], field: 'remark' },
]
/** The header that the bill's page hands over. */
let given: Header
const answer = vi.fn()
const form = defineComponent(() => {
  const { form, confirm } = useRecordCopy({ record: { ...given }, rows, isEditable: true, answer })
  return () => h(RecordPage as never, { form, onConfirm: confirm })
})
registerPages(definePages('pages/copyTest', { header: { load: () => Promise.resolve({ default: form }) } }))

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => {
  page.close()
  answer.mockReset()
})
/** Opens the page with another header in a new window, after the system has closed the last one. */
async function inNextWindow(next: Header) {
  window.dispatchEvent(new Event('pagehide'))
  const name = 'typed:57 pages/copyTest/header'
  const left = { [name]: storage.get(name) }
  expect(left[name]).toBeDefined()
  page.close()
  given = next
  page = await openPage('pages/copyTest/header', { storage: left })
}
async function typeRemark() {
  given = header
  page = await openPage('pages/copyTest/header')
  await page.type('备注', '易碎')
}

test("a restored header changes only what the user typed, so a colleague's new warehouse stays", async () => {
  await typeRemark()
  await inNextWindow({ ...header, stockName: '滨江店仓', stamp: '2' })
  await page.tap('继续填写')
  expect(document.querySelector('input')!.value).toBe('滨江店仓')
  await page.tap('确定')
  // The bill may have changed once more below the page.
  expect(answer.mock.calls).toEqual([
    [{ remark: '易碎' }, { ...header, stockName: '滨江店仓', remark: '易碎', stamp: '2' }],
  ])
})

test.each([
  ['用我填写的', [{ remark: '易碎' }]],
  ['保留现在的', []],
])('the user chooses when a colleague has changed the same field: %s', async (choice, changes) => {
  await typeRemark()
  await inNextWindow({ ...header, remark: '加急' })
  await page.tap('继续填写', choice, '确定')
  expect(answer.mock.calls.map(([changed]) => changed)).toEqual(changes)
})

test("text typed into one bill's header isn't offered to another bill", async () => {
  await typeRemark()
  await inNextWindow({ ...header, id: 58 })
  expect(page.text()).not.toContain('继续填写')
})
