import { flushPromises, mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { ServerError } from '@/api'
import { CascadeSheet } from '@/components'
import { shownToast } from '@/platform'
import { playBackEnd, type Sent } from '#test/backEnd'
import AreaNames from './AreaNames.vue'
import { areasOfOu } from './areas'

test("an organisation's areas load level by level, and all three are stored together by name", async () => {
  const below: Record<string, object[]> = {
    '': [{ id: 330000, areaName: '浙江省' }],
    330000: [
      { id: 330100, areaName: '杭州市' },
      { id: 330200, areaName: '宁波市' },
    ],
    330100: [{ id: 330106, areaName: '西湖区' }],
    330200: [{ id: 330212, areaName: '鄞州区' }],
  }
  const { requests } = playBackEnd({
    'Language/GetLanguageTextsOfModule': {},
    'AdAreaManagement/GetListByAdAreaId': ({ fields }: Sent) => below[String(fields.nodeId)],
  })
  const record = { adAreaLevel1: '浙江省', adAreaLevel2: '杭州市', adAreaLevel3: '西湖区' }
  const field = mount(AreaNames, { props: { record, disabled: false, areasOf: areasOfOu(3), steps: 2 } })
  const asked = () =>
    requests.flatMap(({ fields }) => ('nodeId' in fields ? [`${fields.nodeId}${fields.parentName}`] : []))
  expect([field.text(), asked()]).toEqual([expect.stringContaining('浙江省 杭州市 西湖区'), []])
  await field.find('button').trigger('click')
  await flushPromises()
  expect(asked()).toEqual(['', '330000浙江省', '330100杭州市'])

  const sheet = field.findComponent(CascadeSheet)
  sheet.vm.$emit(
    'change',
    ['浙江省', '宁波市'].map((text) => ({ value: text, text })),
  )
  await flushPromises()
  expect(asked().at(-1)).toBe('330200宁波市')
  expect(field.emitted('change')).toEqual([[{ adAreaLevel1: '浙江省', adAreaLevel2: '宁波市', adAreaLevel3: '' }]])
  expect(sheet.props('options')[0].children?.map(({ children }) => children?.[0].text)).toEqual(['西湖区', '鄞州区'])
})

test("areas that can't be loaded show why, and no empty sheet", async () => {
  playBackEnd({ 'Language/GetLanguageTextsOfModule': {} })
  const areasOf = () => Promise.reject(new ServerError('地区服务已停用'))
  const field = mount(AreaNames, { props: { record: {}, disabled: false, areasOf } })
  await field.find('button').trigger('click')
  await flushPromises()
  expect([shownToast.now?.text, field.findComponent(CascadeSheet).props('open')]).toEqual(['地区服务已停用', false])
})

test('a city that is called like its province has districts of its own', async () => {
  const areasOf = async () => [
    { areaName: '上海市', childItems: [{ areaName: '上海市', childItems: [{ areaName: '黄浦区' }] }] },
  ]
  playBackEnd({ 'Language/GetLanguageTextsOfModule': {} })
  const record = { adAreaLevel1: '上海市', adAreaLevel2: '上海市', adAreaLevel3: '' }
  const field = mount(AreaNames, { props: { record, disabled: false, areasOf } })
  await field.find('button').trigger('click')
  await flushPromises()
  const { options, chosen } = field.findComponent(CascadeSheet).props()
  const [province, city, district] = [options[0], options[0].children![0], options[0].children![0].children![0]]
  expect(city.value).toBe(chosen)
  expect(new Set([province.value, city.value, district.value]).size).toBe(3)
})
