import { areaName } from '../book/requestedShops'
import { branches, groupsOf, type Branch } from '../world/branches'
import { inDataEnvelope } from '../book/dataWarehouse'
import { refuse, service, type Request } from '../service'
import { organisations } from '../world/organisations'
import { businessDetails } from './details'
import { buyersOf, contribution, measures, threeFigures, wholesaleFigures } from './figures'
import { hasHome, type Role } from './homes'
import { changeThresholds, lowOrganisations, lowSummary, thresholds } from './lowYield'
import { pendingTotals, pendingOfShops } from './pending'

/** The shops of a role: the group has all, managers all but the online shop, salesmen those of one region. */
const looksAfter: Record<Role, (shop: Branch) => boolean> = {
  company: () => true,
  manager: ({ isOnline }) => !isOnline,
  salesman: ({ isOnline, theatreId }) => !isOnline && theatreId === 1,
}

/** The shops that users see depend on the homes that the chain has given them, not on the request. */
function shopsOf({ user, world }: Pick<Request, 'user' | 'world'>, role: Role) {
  if (!hasHome(user, role)) refuse('您没有这个首页的权限')
  return branches(world).filter(looksAfter[role])
}

const services = ['开业支持', '陈列调整', '员工培训', '设备报修']
const servicesOf = (shops: Branch[]) =>
  services.map((activityTypeName, index) => ({
    activityTypeName,
    svrQty: shops.filter(({ id }) => id % services.length === index).length,
  }))

export function roleService(role: Role) {
  const ofRole = (answer: (shops: Branch[], request: Request) => unknown) =>
    inDataEnvelope((request) => answer(shopsOf(request, role), request))
  const allShops = ({ world }: Request) => branches(world)
  return service('everybody', {
    manageHomePage: ofRole((shops, { world }) => ({
      sale: threeFigures(world, shops, measures.retail),
      sale_so: wholesaleFigures(world, buyersOf(world, shops)),
      core_milk_qty: threeFigures(world, shops, measures.cans),
      newcustomer_core_milk_num: threeFigures(world, shops, measures.newcomers),
    })),
    coreLowYield: ofRole((shops, request) =>
      String(request.input.isDtl) === 'true'
        ? lowOrganisations(request.world, shops, allShops(request), request.input)
        : lowSummary(request.world, shops, allShops(request)),
    ),
    finance: ofRole((shops, { input, world }) => {
      if (String(input.isDtl) === 'true') return { [input.tapType]: pendingOfShops(world, shops) }
      const { account, confirm, temporary } = pendingTotals(world, shops)
      if (role === 'salesman')
        return {
          account: [{ notConfirmCount: account }],
          confirm: [{ billCount: confirm }],
          temporary: [{ remainnatamount: temporary }],
        }
      const areas = groupsOf(shops, ({ theatreId }) => theatreId).map(([opAreaId, areaShops]) => {
        const pending = pendingTotals(world, areaShops)
        return {
          opAreaId,
          areaName: areaName(opAreaId),
          notConfirmCount: pending.account,
          billCount: pending.confirm,
          remainnatamount: pending.temporary,
        }
      })
      return { [input.tapType]: areas }
    }),
    service: ofRole((shops) =>
      role === 'salesman'
        ? { service: servicesOf(shops), serviceTotal: [{ svrQty: shops.length }] }
        : servicesOf(shops),
    ),
    contributionHomePage: ofRole((shops, request) => ({
      sale_total: contribution(request.world, shops, allShops(request)),
    })),
    legionEnrol: ofRole((shops) => [
      { enrolling: shops.length % 7, performing: shops.length % 5, ending: shops.length % 11 },
    ]),
    shopHealth: ofRole((shops, { origin }) => health(shops, origin)),
    businessDetails: ofRole(businessDetails),
    updateProportion: proportions,
  })
}

/** Reads the limits, or changes them if the user is a manager. */
export const proportions = inDataEnvelope((request) => {
  const allShops = branches(request.world)
  if (String(request.input.isUpdate) === 'true') {
    shopsOf(request, 'manager')
    changeThresholds(request, allShops)
  }
  const areas = new Set(shopsOf(request, 'manager').map(({ theatreId }) => theatreId))
  return thresholds(request.world, allShops).filter(({ opAreaId }) => areas.has(opAreaId))
})

/** The organisations that a role looks after, below their companies. */
export const ousOfRole = inDataEnvelope((request) => {
  const role = (['company', 'manager', 'salesman'] as const).find((one) => one === request.input.roleType) ?? 'company'
  const ouIds = new Set(shopsOf(request, role).map(({ ouId }) => ouId))
  return organisations()
    .flatMap(({ children }) => children)
    .map(({ ouName: ouParentName, id, ouName, children }) => ({
      ouParentName,
      children: (children.length ? children : [{ id, ouName }])
        .filter((ou) => ouIds.has(ou.id))
        .map((ou) => ({ ouId: ou.id, ouName: ou.ouName })),
    }))
    .filter(({ children }) => children.length)
})

/** Cards about the state of the shops, each with an explanation. */
function health(shops: Branch[], origin: string) {
  const openShops = shops.filter(({ closed }) => closed === Infinity)
  const youngCount = openShops.filter(({ id }) => id % 17 === 0).length
  const largeCount = openShops.filter(({ size }) => size >= 120).length
  const jumpUrl = `${origin}/prod/h5Extend/#/shopHealth`
  return [
    {
      title: '营业店铺',
      centerdata: openShops.length,
      unit: '家',
      bottomLeftData: '全部店铺',
      bottomRightNum: shops.length - openShops.length,
      explanation: '正在营业的店铺数，右侧为已停用的店铺数。',
      jumpUrl,
    },
    {
      title: '大店',
      centerdata: largeCount,
      unit: '家',
      bottomLeftData: '较上月',
      bottomRightNum: 0,
      explanation: '营业面积在120平方米以上的店铺数。',
      jumpUrl,
    },
    {
      title: '新店',
      centerdata: youngCount,
      unit: '家',
      bottomLeftData: '较上月',
      bottomRightNum: -3,
      explanation: '开业不满一年的店铺数。',
      jumpUrl,
    },
  ]
}
