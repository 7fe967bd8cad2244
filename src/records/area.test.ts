import { flushPromises, mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { CascadeSheet } from '@/components'
import { playBackEnd } from '#test/backEnd'
import AreaField from './AreaField.vue'

test('province, city and district are merged together: a district is never combined with a colleague’s city', async () => {
  playBackEnd({
    'Language/GetLanguageTextsOfModule': {},
    'AdAreaManagement/GetListByAdAreaId': [{ id: 1, areaName: '浙江省' }],
  })
  const record = { adAreaLevel1: 330000, adAreaLevel2: 330100, adAreaLevel3: 330106 }
  const field = mount(AreaField, { props: { record, ouId: 3, disabled: false } })
  await flushPromises()
  const choose = (...ids: number[]) =>
    field.findComponent(CascadeSheet).vm.$emit(
      'change',
      ids.map((value) => ({ value, text: '' })),
    )
  choose(330000, 330100, 330108)
  choose(330000, 330200)
  expect(field.emitted('change')).toEqual([
    [{ ...record, adAreaLevel3: 330108 }],
    [{ adAreaLevel1: 330000, adAreaLevel2: 330200, adAreaLevel3: '' }],
  ])
})
