import { flushPromises } from '@vue/test-utils'
import { effectScope } from 'vue'
import { expect, test } from 'vitest'
import { useFilterSelect, type FilterSelectOptions } from './useFilterSelect'
import { storage } from '#test/storage'

const customList = ['中心仓', '人民路店仓', '滨江店仓'].map((itemName, index) => ({
  itemName,
  itemValue: index + 1,
  itemCode: `CK${index + 1}`,
}))

async function opened(options: FilterSelectOptions) {
  const select = effectScope().run(() => useFilterSelect({ customList, ...options }))!
  await flushPromises()
  const row = (name: string) => select.list.items.value.find((found) => found.itemName === name)!
  return { ...select, row, values: () => select.chosen().map((choice) => choice.itemValue) }
}

test('the earlier choice stays, is returned once after the new one, and can be cleared', async () => {
  // The page stores an id as a text, without its name, and another one that isn't on any loaded page.
  const select = await opened({
    multiple: true,
    selectedList: [{ itemValue: '2' }, { itemValue: 90, itemName: '远仓' }],
  })
  expect(select.values()).toEqual([2, 90])
  select.toggle(select.row('中心仓'))
  expect(select.chosen()).toEqual([
    { itemValue: 1, itemName: '中心仓', code: 'CK1' },
    { itemValue: 2, itemName: '人民路店仓', code: 'CK2' },
    { itemValue: 90, itemName: '远仓' },
  ])
  select.toggle(select.row('人民路店仓'))
  expect(select.values()).toEqual([1, 90])
  select.reset()
  expect(select.values()).toEqual([])
})

test('"all" ticks and unticks only the rows of a search, and without one clears every choice', async () => {
  const select = await opened({ multiple: true, selectedList: [{ itemValue: 90, itemName: '远仓' }] })
  select.checkAll.value = false
  expect(select.values()).toEqual([])
  select.toggle(select.row('中心仓'))
  select.search.value = '店仓'
  await flushPromises()
  expect([select.list.items.value.length, select.checkAll.value]).toEqual([2, false])
  select.checkAll.value = true
  expect(select.values()).toEqual([1, 2, 3])
  select.checkAll.value = false
  expect(select.values()).toEqual([1])
})

test('switching off "all" clears every ticked row, even rows that are not loaded', async () => {
  const select = await opened({ multiple: true, selectedList: [{ itemValue: 90, itemName: '远仓' }] })
  select.checkAll.value = true
  expect(select.values()).toEqual([1, 2, 3, 90])
  select.checkAll.value = false
  expect(select.values()).toEqual([])
})

test('a single choice returns its whole row, but the address only on request', async () => {
  const rows = [{ itemValue: 7, itemName: '中心仓', ouId: 3 }]
  expect((await opened({ customList: rows })).choose(rows[0])).toMatchObject({
    itemValue: 7,
    itemName: '中心仓',
    ouId: 3,
    basStockAddressBasic: '',
  })
})

test("a page that asks for it gets the user's own organisation if nothing is chosen", async () => {
  storage.set('ouId', 3)
  storage.set('ouName', '示范零售')
  const nothing = await opened({ type: 1, multiple: true })
  expect(nothing.chosen()).toEqual([])
  const own = await opened({ type: 1, multiple: true, defaultOuId: true })
  expect(own.chosen()).toEqual([{ itemName: '示范零售', itemValue: 3 }])
})
