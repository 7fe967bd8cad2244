/** A row of a tree as it is rendered and emitted. */
export interface TreeNode<Row = Record<string, unknown>> {
  key: string | number
  name: string
  /** Depth: 0 for the top level. */
  rank: number
  childrenid: (string | number)[]
  checked: boolean
  /** The row as the page passed it, with the rows below it. */
  source: Row
}

/** The names of the fields that the tree reads. Without `children` the rows are a flat list. */
export interface TreeFields {
  children?: string
  key: string
  name: string
}

/** Turns nested rows into one list in tree order, at most `levels` deep. */
export function flattenRows(rows: Record<string, unknown>[], fields: TreeFields, levels = Infinity): TreeNode[] {
  const nodes: TreeNode[] = []
  const keyOf = (row: Record<string, unknown>) => row[fields.key] as TreeNode['key']
  const add = (row: Record<string, unknown>, rank: number) => {
    const below = fields.children && rank + 1 < levels ? row[fields.children] : undefined
    const children = Array.isArray(below) ? (below as Record<string, unknown>[]) : []
    const name = String(row[fields.name] ?? '')
    nodes.push({ key: keyOf(row), name, rank, childrenid: children.map(keyOf), checked: false, source: row })
    for (const child of children) add(child, rank + 1)
  }
  for (const row of rows) add(row, 0)
  return nodes
}

/** The visible nodes: the top level, and those below open nodes. */
export function shownNodes(nodes: TreeNode[], isOpen: (key: TreeNode['key']) => boolean) {
  let closedAt = Infinity
  return nodes.filter(({ rank, key, childrenid }) => {
    if (rank > closedAt) return false
    closedAt = childrenid.length && !isOpen(key) ? rank : Infinity
    return true
  })
}

/** The nodes whose name contains the text; `branches` adds their parents and everything below them, `way` has only the parents. */
export function findNodes(nodes: TreeNode[], text: string) {
  const searchText = text.toLowerCase()
  const matches: TreeNode[] = []
  const branchNodes = new Set<TreeNode>()
  const parentKeys = new Set<TreeNode['key']>()
  const path: TreeNode[] = []
  let matchRank = Infinity
  for (const node of nodes) {
    path.splice(node.rank, path.length, node)
    if (node.rank <= matchRank) matchRank = Infinity
    if (node.name.toLowerCase().includes(searchText)) {
      matches.push(node)
      for (const step of path) branchNodes.add(step)
      for (const step of path.slice(0, -1)) parentKeys.add(step.key)
      matchRank = Math.min(matchRank, node.rank)
    } else if (matchRank < Infinity) branchNodes.add(node)
  }
  return { matches, branches: nodes.filter((node) => branchNodes.has(node)), way: parentKeys }
}

/** The nodes that must be open to show the marked ones. A marked node below another marked one needn't be shown. */
export function wayTo(nodes: TreeNode[], isMarked: (key: TreeNode['key']) => boolean) {
  const keysToOpen = new Set<TreeNode['key']>()
  const path: TreeNode['key'][] = []
  for (const { rank, key } of nodes) {
    path.splice(rank, path.length, key)
    const above = path.slice(0, -1)
    if (isMarked(key) && !above.some(isMarked)) for (const step of above) keysToOpen.add(step)
  }
  return keysToOpen
}

/** A node and everything below it. */
export function withBelow(nodes: TreeNode[], node: TreeNode) {
  const start = nodes.indexOf(node)
  let end = start + 1
  while (end < nodes.length && nodes[end].rank > node.rank) end++
  return nodes.slice(start, end)
}
