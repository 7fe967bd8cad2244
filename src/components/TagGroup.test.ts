import { mount } from '@vue/test-utils'
import { beforeEach, expect, test } from 'vitest'
import { playBackEnd } from '#test/backEnd'
import TagGroup from './TagGroup.vue'

const list = [{ text: '男' }, { text: '女' }, { text: '未定义' }]

beforeEach(() => void playBackEnd({ 'Language/GetLanguageTextsOfModule': {} }))

async function taps(multiple: boolean, ...texts: string[]) {
  const group = mount(TagGroup, {
    props: { list, multiple, 'onUpdate:modelValue': (modelValue) => group.setProps({ modelValue }) },
  })
  for (const text of texts)
    await group
      .findAll('button')
      .find((button) => button.text() === text)!
      .trigger('click')
  return group
}
const chosen = (group: Awaited<ReturnType<typeof taps>>) => group.props('modelValue')

test.each([
  ['one', false, ['男', '女'], list[1]],
  ['several', true, ['女', '男'], [list[0], list[1]]],
  ['none of several', true, ['女', '女'], undefined],
])('a user can choose %s in a group of tags', async (_case, multiple, tapped, answer) =>
  expect(chosen(await taps(multiple, ...tapped))).toEqual(answer),
)

test('"select all" works only in groups with `multiple`, and inverting a single choice clears it', async () => {
  const several = await taps(true, '男')
  const methods = several.vm as unknown as Record<'checkAll' | 'invertAll' | 'cancelAll', () => void>
  methods.invertAll()
  expect(several.emitted('update:modelValue')!.at(-1)).toEqual([[list[1], list[2]]])
  const one = await taps(false, '男')
  ;(one.vm as unknown as typeof methods).checkAll()
  expect(chosen(one)).toEqual(list[0])
  ;(one.vm as unknown as typeof methods).invertAll()
  expect(one.emitted('update:modelValue')!.at(-1)).toEqual([undefined])
})
