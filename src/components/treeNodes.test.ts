import { expect, test } from 'vitest'
import { findNodes, layOut, openNodes, withBelow } from './treeNodes'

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
const nodes = layOut(rows, fields)
const ids = (some: { key: unknown }[]) => some.map(({ key }) => key).join()

test('rows are listed in tree order, flat, or down to a level', () => {
  expect(nodes.map(({ key, rank, childrenid }) => [key, rank, childrenid])).toEqual([
    [1, 0, [2, 4]],
    [2, 1, [3]],
    [3, 2, []],
    [4, 1, []],
    [5, 0, []],
  ])
  expect(ids(layOut(rows, { key: 'id', name: 'name' }))).toBe('1,5')
  expect(layOut(rows, fields, 1)[0]).toMatchObject({ childrenid: [], source: rows[0] })
})

test.each([
  ['nothing open', [], '1,5'],
  ['the top open', [1], '1,2,4,5'],
  ['open below a closed node', [2], '1,5'],
  ['all open', [1, 2], '1,2,3,4,5'],
])('%s', (_case, open, shown) => {
  expect(ids(openNodes(nodes, (key) => open.includes(key as number)))).toBe(shown)
})

test.each([
  ['杭州', '3,5', '1,2,3,5', '1,2'],
  ['华东', '2', '1,2,3', '1'],
  ['北京', '', '', ''],
])('search for %s', (text, matches, branches, way) => {
  const found = findNodes(nodes, text)
  expect([ids(found.matches), ids(found.branches), [...found.way].join()]).toEqual([matches, branches, way])
})

test('what is below a node', () => expect(ids(withBelow(nodes, nodes[0]))).toBe('1,2,3,4'))
