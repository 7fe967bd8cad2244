import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { playBackEnd } from '#test/backEnd'
import {
  choicesOf,
  conditionsOf,
  descriptionOf,
  faultOf,
  limited,
  readConditions,
  shownAttributes,
  type Choices,
  type Group,
} from './conditions'
import { useConditions } from './useConditions'

const value = (text: string) => ({ value: text, displayValue: text })
const attribute = (
  fieldName: string,
  infoName: string,
  optionTypeid: number,
  infoFliterValue: string | number = '',
) => ({
  fieldName,
  infoName,
  optionTypeid,
  infoFliterValue,
  crmFlterConfigItems: [value('A'), value('B')],
  totalCount: 2,
})
const groups: Group[] = [
  {
    flterGroupCode: 'General',
    configOutPutDtos: [
      attribute('BrandId', '品牌', 2),
      attribute('ProductCode', '货号', 6),
      attribute('RetailPrice', '零售价', 8),
    ],
  },
  { flterGroupCode: 'Spec', configOutPutDtos: [attribute('Spec', '颜色', 2)] },
  {
    flterGroupCode: 'Property',
    configOutPutDtos: [attribute('Property', '季节', 2, 11), attribute('Property', '面料', 6, 12)],
  },
]
const chosen = (values: string[], isDel = false) => ({ values: values.map(value), isDel })

test.each<[string, Choices, string, string | undefined]>([
  ['nothing', {}, '', undefined],
  ['brands to leave out', { BrandId: chosen(['A', 'B'], true) }, '品牌不包括{A,B};', undefined],
  ['two properties of one field', { 11: chosen(['春季']), 12: chosen(['棉']) }, '季节{春季};面料{棉};', undefined],
  ['half a price', { RetailPrice: chosen(['10']) }, '零售价{10};', 'retailTips'],
  [
    'more than the host allows',
    { BrandId: chosen(['A']), 11: chosen(['春季']), 12: chosen(['棉']) },
    '品牌{A};季节{春季};面料{棉};',
    'selectForGTips',
  ],
])('goods conditions with %s have the expected description and fault', (_case, choices, description, fault) => {
  const conditions = conditionsOf(groups, choices)
  expect([descriptionOf(conditions), faultOf(conditions, 2)?.[0]]).toEqual([description, fault])
  // The conditions that an order has kept show the same choice again.
  expect(choicesOf(readConditions(JSON.stringify(conditions)))).toEqual(choices)
})

test("conditions don't show product codes, and a limited popup omits brand and specifications", () => {
  const names = (from: Group[], choices = {}) => shownAttributes(from, choices).map(({ infoName }) => infoName)
  expect(names(groups, { ProductCode: chosen(['P1']) })).toEqual(['品牌', '颜色', '季节', '面料'])
  expect(names(groups, { RetailPrice: chosen(['1', '9']) })).toContain('零售价')
  expect(names(limited(groups))).toEqual(['季节'])
})

test('a stored brand is listed first and never twice, and default brands are added on confirming', async () => {
  const brands = Array.from({ length: 45 }, (_, index) => value(`${index + 1}`))
  const brand = { ...attribute('BrandId', '品牌', 2), crmFlterConfigItems: brands.slice(0, 20), totalCount: 45 }
  const backEnd = playBackEnd({
    'BasFlterConfigApplication/GetBasFlterConfigGroupForGoods': [
      // A group without attributes.
      { flterGroupCode: 'Property' },
      { flterGroupCode: 'General', configOutPutDtos: [brand] },
    ],
    'BasFlterConfigApplication/GetFilterItemValue': ({ fields }: { fields: Record<string, string> }) => {
      const skip = Number(fields.SkipCount)
      return { items: brands.slice(skip, skip + Number(fields.MaxResultCount)), totalCount: 45 }
    },
  })
  const choosing = effectScope().run(() => useConditions({ defaultBrandIds: [45] }))!
  await choosing.initData(JSON.stringify(conditionsOf(groups, { BrandId: chosen(['30']) })))
  const shown = () => choosing.values.items.value.map((item) => item.value)
  expect(shown().slice(0, 3)).toEqual(['30', '1', '2'])
  await choosing.values.loadMore()
  expect([shown().length, new Set(shown()).size]).toEqual([40, 40])
  choosing.toggle(value('2'))
  choosing.toggle(value('35'))
  await choosing.values.refresh()
  choosing.toggle(value('4'))
  expect((await choosing.confirm())?.displayValue).toBe('品牌{2,4,30,35,45};')
  expect(
    backEnd
      .sent('BasFlterConfigApplication/GetFilterItemValue')
      .map(({ SkipCount, MaxResultCount }) => [SkipCount, MaxResultCount]),
  ).toEqual([
    ['20', '20'],
    ['0', '999999'],
  ])
  vi.unstubAllGlobals()
})
