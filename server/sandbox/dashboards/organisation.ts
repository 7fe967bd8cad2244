import { shopsAsked } from '../book/requestedShops'
import { dayOf, dayText } from '../world/clock'
import { branches, type Branch } from '../world/branches'
import { earlier, yearBefore } from '../book/spans'
import { sumOf } from '../book/sums'
import { quotient } from '../book/ratios'
import { inDataEnvelope } from '../book/dataWarehouse'
import { only, Plain, type Fields, type Request } from '../service'
import { isBound } from '../wholesale/accounts'
import {
  contribution,
  grown,
  measures,
  percent,
  periods,
  tenThousands,
  threeFigures,
  yearUntilYesterday,
} from './figures'
import { pendingOfCustomer } from './pending'
import { tallyOf, type Tally } from './tally'

/** The shops of the requested organisations that the user may see. */
const ofOus = (answer: (shops: Branch[], request: Request) => unknown) =>
  inDataEnvelope((request) =>
    answer(shopsAsked({ ...request, input: { ouIds: request.input.OuIds } as Fields }), request),
  )

const thisYear = (request: Request, shops: Branch[]) => {
  const year = yearUntilYesterday()
  return [tallyOf(request.world, { shops, ...year }), tallyOf(request.world, { shops, ...earlier(year, yearBefore) })]
}
const amountPerBuyer = ({ memberAmount, buyers }: Tally) =>
  buyers.size ? quotient(memberAmount / 100, buyers.size, 2) : 0
const penetrationOf = ({ byCategory, bills }: Tally) =>
  new Map([...byCategory].map(([name, count]) => [name, percent(count, bills)]))
/** The rent of a square metre for a day, in cents. */
const rent = 900

export const organisationCalls = {
  saleTotalNew: ofOus((shops, { world }) => [threeFigures(world, shops, measures.retail)]),
  saleGrossTotal: only(
    ['salesMarginOrg'],
    ofOus((shops, { world }) => {
      const profit = (some: Branch[]) => {
        const { amount, cost } = sumOf(world, { shops: some, ...periods().year })
        return tenThousands(amount - cost)
      }
      return [{ ouGrossAmount: profit(shops), grossAmount: profit(shops.filter(({ customerId }) => !customerId)) }]
    }),
  ),
  vipAnalysisNew: ofOus((shops, request) => {
    const [tally, tallyLastYear] = thisYear(request, shops)
    return [
      {
        vipYearSale: amountPerBuyer(tally),
        yoyVipYearSale: grown(amountPerBuyer(tally), amountPerBuyer(tallyLastYear)),
        saleVipNum: tally.buyers.size,
        yoySaleVipNum: grown(tally.buyers.size, tallyLastYear.buyers.size),
        newVipNum: tally.newMembers,
        yoyNewVipNum: grown(tally.newMembers, tallyLastYear.newMembers),
        vipAccuracy: 82.4,
        vipBinding: 76.1,
        vipSaleRatio: percent(tally.memberAmount, tally.amount),
        isActivate: 88,
      },
    ]
  }),
  infiltrationNew: ofOus((shops, { world }) => {
    const year = yearUntilYesterday()
    const [ouPenetration, groupPenetration] = [shops, branches(world)].map((some) =>
      penetrationOf(tallyOf(world, { shops: some, ...year })),
    )
    return [...groupPenetration]
      .filter(([, part]) => part && part >= 1)
      .map(([categoryName, infiltration]) => ({
        categoryName,
        infiltration,
        ouInfiltration: ouPenetration.get(categoryName) ?? 0,
      }))
  }),
  coreMilkNew: ofOus((shops, request) => {
    const [tally, tallyLastYear] = thisYear(request, shops)
    return {
      core_milk_qty: [
        {
          coreMilkQty: tally.coreQty,
          coreMilkProportion: percent(tally.coreQty, tally.qty),
          yoyCoreMilk: grown(tally.coreQty, tallyLastYear.coreQty),
        },
      ],
      core_milk__newcustome: [
        {
          coreMilkNum: tally.coreNew,
          coreMilkNumProportion: percent(tally.coreNew, tally.newMembers),
          yoyNewcustomerNum: grown(tally.coreNew, tallyLastYear.coreNew),
        },
      ],
    }
  }),
  costTotalNew: ofOus((shops, request) => {
    const { from, until } = yearUntilYesterday()
    const cost = shops.reduce((sum, { size }) => sum + size, 0) * rent * (dayOf(until) - dayOf(from) + 1)
    return {
      rent_cost: [{ rentCost: tenThousands(cost), rentProportion: percent(cost, thisYear(request, shops)[0].amount) }],
    }
  }),
  legionEnrol: ofOus((shops) => [
    { enrolling: shops.length % 5, participating: shops.length % 4, notParticipating: shops.length % 3 },
  ]),

  /** Only those who act for a customer see the customer's money. */
  ContactAccount: inDataEnvelope(({ world, user, input }) => {
    const customerId = Number(input.CustID)
    if (!isBound(world, user.userId, customerId)) return { account: [], temporary: [], confirm: [] }
    const month = dayText(dayOf(Date.now())).slice(0, 7)
    const account = pendingOfCustomer(world, customerId).map((row, index) => ({
      ...row,
      custId: customerId,
      ymonth: month,
      availableAmount: 109_501.5 / (index + 1),
      couponAmount: index ? 0 : 2400,
    }))
    const sum = (field: 'availableAmount' | 'couponAmount') => account.reduce((all, row) => all + row[field], 0)
    return {
      account: account.map(({ ouId, ouName, custId, ymonth, availableAmount, couponAmount }) => ({
        ouId,
        ouName,
        custId,
        ymonth,
        availableAmount,
        couponAmount,
      })),
      temporary: account.map(({ ouId, remainnatamount }) => ({ ouId, remainnatamount: remainnatamount * 10_000 })),
      confirm: account.map(({ ouId, billCount }) => ({ ouId, billCount })),
      amount: { availableAmount: sum('availableAmount'), couponAmount: sum('couponAmount') },
    }
  }),
  service: inDataEnvelope(({ world, user, input }) => {
    if (!isBound(world, user.userId, Number(input.CustID))) return {}
    return {
      Service_charge: [
        { activityTypeName: '陈列调整', svrQty: 2 },
        { activityTypeName: '员工培训', svrQty: 1 },
      ],
      Service_Total: { totalqty: 3 },
    }
  }),
}

export const memberContribution = ofOus((shops, { world }) => ({
  sale_total: contribution(world, shops, branches(world)),
}))

const remarks = {
  sale: '销售：含税实收，含退货。',
  core: '份额：核心罐数占全部件数、核心新客占全部新会员的比例。',
  member: '会员年贡献：本年会员销售额除以消费会员数。',
  rates: '会销比：会员销售额占全部销售额的比例。',
}
export const gridHeader = () =>
  new Plain({
    code: 200,
    message: '',
    data: Object.entries(remarks).map(([gridCode, remark]) => ({ gridCode, remark })),
  })
