import type { Text } from '@/api'
import { FLOAT_CALC } from '@/common'
import type { PageOfRows } from '@/components'
import type { WalkKind, WalkQuestion } from '@/reports/levels'
import { askReport } from '@/reports/question'
import { columnsOf } from '@/reports/shown'
import { areaOf, asPage, beginning, timeFields, type Area } from './question'

/** An area, a shop, or a cost of a shop. */
interface Row extends Area {
  shopId: number
  shopName: string
  customerName: string
  marketingHead: string
  amount: number
  expenseItemSubjectName: string
  expenseItemSubjectClassName: string
  expenseAmount: number
}
const ask = <Answer>(method: string, question: object, signal: AbortSignal) =>
  askReport<Answer>('retailreport', `BiExpenseReport/${method}`, question, { signal, lock: { customer: 'customerId' } })
/** The fields that both requests share: the one for the total of all chosen organisations, and the one for the shops of an area. */
const bodyOf = ({ ouIds, ouName, area, ...question }: WalkQuestion, page = { skip: 0, take: 10 }) => ({
  ouIds,
  ouName,
  customerId: 0,
  routeName: 'biExpenseReport',
  ...timeFields(question),
  opAreaId: area?.id ?? 0,
  ...asPage(page),
})

const { word, money } = columnsOf<Row>()
const figuresOf =
  (...text: Text): WalkKind<Row>['levels'][string]['figures'] =>
  (sums, t) => [{ text: t(...text), value: sums?.amount, form: 'money', unit: t('element', '元') }]

export const expenseWalk = (): WalkKind<Row> => ({
  title: ['biExpenseReport', '费用报表'],
  pack: 'ReportQuery',
  service: 'BiExpenseReport',
  initialQuestion: beginning(),
  levels: {
    areas: {
      columns: [],
      tableBelow: {
        name: ({ areaParentName, opAreaName }) => [areaParentName, opAreaName].filter(Boolean).join('/'),
        columns: [
          word('shopName', 'ShopName', '店铺名称'),
          { ...money('amount', 'toalAmount', '总费用'), form: 'amount' },
          word('customerName', 'custName', '客户名称'),
          word('marketingHead', 'marketLeader', '市场负责人'),
        ],
        async rows(question, row, { signal, ...page }) {
          const body = bodyOf({ ...question, area: areaOf(row) }, page)
          const { items, totalCount } = (await ask<Partial<PageOfRows<Row>> | null>('GetShopList', body, signal)) ?? {}
          return { items: items ?? [], totalCount: totalCount ?? 0 }
        },
        nextQuestion: ({ shopId, shopName }) => ({ level: 'shop', shop: { id: shopId, name: shopName } }),
      },
      figures: figuresOf('toalAmount', '总费用'),
      sums: async (question, signal) => ({
        amount: (await ask<number | null>('GetShopSumAmount', bodyOf(question), signal)) ?? 0,
      }),
      async rows(question, { signal }) {
        const areas =
          (await ask<Row[] | null>(
            'GetOpAreaList',
            { ouIds: question.ouIds, ...timeFields(question), routeName: 'biStoreProfitReport' },
            signal,
          )) ?? []
        return { items: areas, totalCount: areas.length }
      },
    },
    shop: {
      columns: [
        word('expenseItemSubjectName', 'ItemName', '费用项目名称'),
        money('expenseAmount', 'amountMoney', '费用金额'),
        word('expenseItemSubjectClassName', 'CostCategoryName', '费用大类名称'),
      ],
      figures: figuresOf('total', '小计'),
      sumOf: (rows) => ({
        amount: rows.reduce((sum, { expenseAmount }) => FLOAT_CALC.add(sum, Number(expenseAmount)), 0),
      }),
      async rows({ shop, ...question }, { signal }) {
        const items =
          (await ask<Row[] | null>(
            'GetShopInfo',
            { shopId: shop!.id, shopName: shop!.name, ...timeFields(question) },
            signal,
          )) ?? []
        return { items, totalCount: items.length }
      },
    },
  },
})
