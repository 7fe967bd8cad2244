import { expect, test } from 'vitest'
import { findNodes, flattenRows, shownNodes, withBelow } from './treeNodes'

const rows = [
  {
    id: 1,
    name: '总部',
    below: [
      { id: 2, name: '华东', below: [{ id: 3, name: '杭州' }] },
      { id: 4, name: '华南', below: [] },
    ],
  },
  { id: 5, name: '杭州电商', below: null },
]
const fields = { children: 'below', key: 'id', name: 'name' }
const nodes = flattenRows(rows, fields)
const ids = (some: { key: unknown }[]) => some.map(({ key }) => key).join()

test('a tree is listed in its order, with all levels, only the top one, or down to a given one', () => {
  expect(nodes.map(({ key, rank, childrenid }) => [key, rank, childrenid])).toEqual([
    [1, 0, [2, 4]],
    [2, 1, [3]],
    [3, 2, []],
    [4, 1, []],
    [5, 0, []],
  ])
  expect(ids(flattenRows(rows, { key: 'id', name: 'name' }))).toBe('1,5')
  expect(flattenRows(rows, fields, 1)[0]).toMatchObject({ childrenid: [], source: rows[0] })
})

test.each([
  ['nothing open', [], '1,5'],
  ['the top open', [1], '1,2,4,5'],
  ['open below a closed node', [2], '1,5'],
  ['all open', [1, 2], '1,2,3,4,5'],
])('a tree shows only the nodes whose parents are open (%s)', (_case, open, shown) => {
  expect(ids(shownNodes(nodes, (key) => open.includes(key as number)))).toBe(shown)
})

test.each([
  ['杭州', '3,5', '1,2,3,5', '1,2'],
  ['华东', '2', '1,2,3', '1'],
  ['北京', '', '', ''],
])('a search for %s finds the matching nodes of a tree and the way to them', (text, matches, branches, way) => {
  const found = findNodes(nodes, text)
  expect([ids(found.matches), ids(found.branches), [...found.way].join()]).toEqual([matches, branches, way])
})

test('withBelow returns a node and all nodes below it', () => expect(ids(withBelow(nodes, nodes[0]))).toBe('1,2,3,4'))
