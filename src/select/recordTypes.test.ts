import { expect, test } from 'vitest'
import { pageOf } from './recordTypes'

test("departments are listed with their parents' names, and a search finds lower levels too", () => {
  const tree = [
    {
      id: 1,
      name: '运营部',
      children: [{ id: 2, name: '华东组', children: [{ id: 3, name: '杭州', children: null }] }],
    },
    { id: 4, name: '市场部' },
  ]
  const found = (search?: string) =>
    pageOf(tree, undefined, { children: 'children', search }).items.map(({ id, deptName, above }) =>
      [id, deptName, above].join(' '),
    )
  expect(found()).toEqual(['1 运营部 ', '2 华东组 运营部', '3 杭州 运营部 / 华东组', '4 市场部 '])
  expect(found('杭')).toEqual(['3 杭州 运营部 / 华东组'])
})

test('a full page without a total has more after it, but a plain list is complete', () => {
  const rows = [{ id: 1 }, { id: 2 }]
  const page = { skip: 2, take: 2 }
  expect(pageOf({ items: rows }, page)).toEqual({ items: rows, totalCount: Infinity })
  expect(pageOf(rows, page)).toEqual({ items: rows, totalCount: 4 })
})
