import type { World } from './index'

export interface Organisation {
  id: number
  ouName: string
  ouCode: string
  parentId: number
  children: Organisation[]
}

const organisation = (id: number, ouName: string, parentId = 0, children: Organisation[] = []): Organisation => ({
  id,
  ouName,
  ouCode: `OU${id}`,
  parentId,
  children,
})

/** The demo retailer with its companies. */
export const organisations = () => [
  organisation(3, '示范零售', 0, [
    organisation(31, '华东公司', 3, [
      organisation(311, '杭州分公司', 31),
      organisation(312, '上海分公司', 31),
      organisation(313, '南京分公司', 31),
    ]),
    organisation(32, '华南公司', 3, [organisation(321, '广州分公司', 32), organisation(322, '深圳分公司', 32)]),
    organisation(33, '电商公司', 3),
  ]),
]

/** The organisation above the retailer, for a retailer that is the branch of a larger one. */
export const headOffice = () => organisation(2, '示范集团', 0, organisations())

/** The organisations that users choose from. */
export const organisationTree = (world: Pick<World, 'keep'>) => world.keep('organisationTree', organisations)

export const withAllBelow = (rows: Organisation[]): Organisation[] =>
  rows.flatMap((row) => [row, ...withAllBelow(row.children)])

const everyOne = withAllBelow([headOffice()])
export const organisationOf = (id: unknown) => everyOne.find((one) => one.id === Number(id))
export const companyName = (ouId: unknown) => organisationOf(ouId)?.ouName ?? ''
