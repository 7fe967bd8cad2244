import { afterEach, expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { definePages, registerPages } from '@/platform'
import { openPage } from '#test/openPage'
import { RecordPage, useRecordCopy, type RecordRow } from '.'

const rows: RecordRow<{ name: string }>[] = [{ kind: 'text', label: ['name', '名称'], field: 'name' }]
const answer = vi.fn()
const Broken = () => {
  throw new Error('no picture')
}
const page = defineComponent(() => {
  const { form, confirm } = useRecordCopy({ record: { name: '甲' }, rows, isEditable: true, answer })
  return () => h(RecordPage as never, { form, onConfirm: confirm }, { default: () => h(Broken) })
})
registerPages(definePages('pages/partTest', { partial: { load: () => Promise.resolve({ default: page }) } }))

let open: Awaited<ReturnType<typeof openPage>>
afterEach(() => open.close())

test('a record with a part that can’t be rendered is shown without it, and can’t be saved', async () => {
  open = await openPage('pages/partTest/partial')
  await open.type('名称', '乙')
  await open.tap('确定')
  expect(open.text()).toContain('有内容没有显示出来')
  expect(answer).not.toHaveBeenCalled()
})
