import { call, rowsFrom } from '@/api'
import { till } from '../sale/sale'
import { briefly, learnt } from './learnt'

interface Organisation {
  id: number
  children?: Organisation[]
}
const idsAbove = (rows: Organisation[], id: number): number[] | undefined => {
  for (const row of rows) {
    const ids = row.id === id ? [] : idsAbove(row.children ?? [], id)
    if (ids) return row.id === id ? [] : [row.id, ...ids]
  }
  return undefined
}

/** The organisations above the till's own: their promotions hold here too. */
export const GetParentByOulist = learnt(async () => {
  const { ouId } = till()
  const tree = rowsFrom<Organisation>(
    await call.get('basicPort', 'OuManagement/GetTreeWithOuType', { ouType: 0 }, { quiet: true }),
  )
  return idsAbove(tree, ouId) ?? []
})

/** Which systems the retailer has, beside the till's own. */
export const isOpensystemSever = learnt(async () =>
  rowsFrom<{ systemCode: string }>(await call.get('basicPort', 'SysSystemManagement/GetAllList', { Type: 0 }, briefly)),
)
