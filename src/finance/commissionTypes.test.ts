import { expect, test } from 'vitest'
import { ringChart } from './commissionTypes'

test('a type without commission is left out of the ring chart', () => {
  const slice = { name: '商品', value: 12, color: '#F66E43' }
  const { series } = ringChart([slice, { ...slice, name: '服务', value: 0 }], '总') as { series: { data: object[] }[] }
  expect(series[0].data).toEqual([{ name: '商品', value: 12, itemStyle: { color: '#F66E43' } }])
})
