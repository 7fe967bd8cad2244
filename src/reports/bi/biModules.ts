import { loadModuleTree, type ModuleNode } from '@/components'

const nodesBelow = ({ childNodes }: ModuleNode): ModuleNode[] =>
  (childNodes ?? []).flatMap((node) => [node, ...nodesBelow(node)])
const find = (nodes: ModuleNode[] | null | undefined, code: string) =>
  nodes?.find(({ moduleCode }) => moduleCode === code)
const codesOf = (nodes: ModuleNode[]) => new Set(nodes.map(({ moduleCode }) => moduleCode))

/** The user's BI modules. With `ofMenu`, only those within a group of the menu, and three finance modules beside them. */
export async function biModules({ ofMenu = false } = {}) {
  const tree = await loadModuleTree()
  const company = find(find(tree, 'APPBI')?.childNodes, 'companyBI')
  if (!ofMenu) return codesOf(company ? nodesBelow(company) : [])
  const finance = find(find(tree, 'Accounting')?.childNodes, 'APPFinance')
  const financeModules = (finance?.childNodes ?? []).filter(({ moduleCode }) =>
    ['incentiveAnalysis', 'commissionanalysis', 'retail_gros_profit_analysis'].includes(moduleCode),
  )
  return codesOf([...(company?.childNodes ?? []).flatMap(nodesBelow), ...financeModules])
}
