import type { Text } from '@/api'
import { AMONTDECIMAL } from '@/common'
import { pageAddress } from '@/platform'
import { dateTypeOf, openShopDashboard } from '@/reports/bi'
import type { ReportColumn } from '@/reports/shown'
import { byTarget, count, frozen, place, word, type Ranking, type Row, type ShownField } from '../parts'
import type { RankingQuestion } from '../question'

/** Cuts amounts to whole cents. */
const amount = (key: ShownField, ...text: Text): ReportColumn<Row> => ({
  key,
  text,
  form: 'amount',
  value: (row) => AMONTDECIMAL(row[key] || 0, 2, 2),
})
const paid = [amount('down_payment', 'DownAmount', '首付款'), amount('full_payment', 'FullPayment', '全付款')]

/** The subjects of the rankings, by their numbers. */
const contents: Record<number, { title: Text; columns: ReportColumn<Row>[] }> = {
  1: { title: ['OrderDetails', '订单明细'], columns: [amount('payment', 'ToBePaid1', '待付款'), ...paid] },
  2: {
    title: ['PaymentDetails', '已付款明细'],
    columns: [amount('surplus_payment', 'RestPaid', '剩余待付款'), ...paid],
  },
  3: {
    title: ['returnDetails', '退货明细'],
    columns: [count('return_qty', 'Qty', '数量'), amount('return_amount', 'returnGoodsAmount', '退货金额')],
  },
}
type Family = 'channelAmount' | 'wholesaleSalesReturn'
const contentOf = (family: Family, { contentType = 1 }: RankingQuestion) =>
  family === 'wholesaleSalesReturn' ? 2 : contents[contentType] ? contentType : 1

interface Level {
  method: string
  route: string
  name: ReportColumn<Row>
  open: (row: Row, family: Family, handed: object, question: RankingQuestion) => string | undefined
}
/** Opens the dashboard of a customer's shop. Without a shop nothing opens, since another customer's would be shown. */
function openDashboard({ shopId, shopName }: Row) {
  if (shopId) void openShopDashboard({ shopId, shopName })
  return undefined
}
const levels: Record<'opareaPage' | 'apareaPage' | 'shopPage', Level> = {
  opareaPage: {
    method: 'WholesaleSalesoOpareaRank',
    route: 'channelAmount',
    name: word('opAreaName', 'BusinessArea', '业务地区'),
    open: ({ opAreaId, opAreaName }, family, handed) =>
      opAreaId
        ? pageAddress(`/pages/BI/${family}/apareaPage`, { obj: { ...handed, opAreaId, titleName: opAreaName } })
        : undefined,
  },
  apareaPage: {
    method: 'WholesaleSalesoAdareaRank',
    route: 'BI_wholesaleSalesReturn',
    name: word('adAreaName', 'province2', '省份'),
    open: ({ adAreaId, adAreaName }, family, handed, { area }) =>
      adAreaId
        ? pageAddress(`/pages/BI/${family}/shopPage`, {
            obj: { ...handed, opAreaId: area?.id, adAreaId, titleName: adAreaName },
          })
        : undefined,
  },
  shopPage: {
    method: 'WholesaleSalesoShopRank',
    route: 'BI_wholesaleSalesReturn',
    name: word('shopName', 'custName', '客户名称'),
    open: openDashboard,
  },
}

/** Wholesale by area, then by province, then by customer: the orders, or the amounts that were paid for them. */
const ranking = (family: Family, level: keyof typeof levels): Ranking => {
  const { method, route, name, open } = levels[level]
  const isPaid = family === 'wholesaleSalesReturn'
  return {
    title: (t, question) =>
      isPaid ? t('WholesaleSalesRebate', '批销回款') : t(...contents[contentOf(family, question)].title),
    ofToday: true,
    hasClasses: isPaid,
    empty: ['noWholesale', '这段时间没有批发订单'],
    ask: byTarget(method, route, (question) => ({
      classId: question.classId ?? 0,
      contentType: contentOf(family, question),
      dateType: dateTypeOf(question.days),
      ...(question.area && { opareaId: question.area.id }),
      ...(question.adAreaId && { adareaId: question.adAreaId }),
    })),
    columns: (question) => [
      place('serialNumber', '序号'),
      frozen({ ...name, unit: ['element', '元'] }),
      ...contents[contentOf(family, question)].columns,
    ],
    open: (row, question) =>
      open(
        row,
        family,
        {
          ouIds: question.ouIds,
          ouName: question.ouName,
          classId: question.classId ?? 0,
          contentType: contentOf(family, question),
        },
        question,
      ),
  }
}

export const wholesaleRankings = {
  'channelAmount/opareaPage': ranking('channelAmount', 'opareaPage'),
  'channelAmount/apareaPage': ranking('channelAmount', 'apareaPage'),
  'channelAmount/shopPage': ranking('channelAmount', 'shopPage'),
  'wholesaleSalesReturn/opareaPage': ranking('wholesaleSalesReturn', 'opareaPage'),
  'wholesaleSalesReturn/apareaPage': ranking('wholesaleSalesReturn', 'apareaPage'),
  'wholesaleSalesReturn/shopPage': ranking('wholesaleSalesReturn', 'shopPage'),
}
