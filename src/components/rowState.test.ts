import { mount } from '@vue/test-utils'
import { defineComponent, h, reactive, ref } from 'vue'
import { expect, test } from 'vitest'
import { rowState } from './rowState'

test('a card that was opened is open again when its row comes back into sight, and no other one', async () => {
  const Card = defineComponent({
    props: { row: { type: Object, required: true } },
    setup(props) {
      const open = rowState(props.row, () => ref(false))
      return () => h('button', { onClick: () => (open.value = !open.value) }, String(open.value))
    },
  })
  const rows = reactive([{ id: 1 }, { id: 2 }])
  const draw = (row: object) => mount(Card, { props: { row } })
  const first = draw(rows[0])
  await first.trigger('click')
  first.unmount()
  expect(rows.map((row) => draw(row).text())).toEqual(['true', 'false'])
})
