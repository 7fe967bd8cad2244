import type { Text } from '@/api'
import { GetDateTime } from '@/common'
import { pageAddress } from '@/platform'
import { biBounds, shopAddress } from '@/reports/bi'
import { askReport, assumed } from '@/reports/question'
import type { ReportColumn } from '@/reports/shown'
import {
  asPage,
  byTarget,
  count,
  frozen,
  money,
  numbered,
  openShop,
  percent,
  place,
  word,
  type Paged,
  type Ranking,
  type Row,
} from './parts'
import type { RankingQuestion } from './question'

const day = (key: 'openingDate' | 'closeDate', ...text: Text): ReportColumn<Row> => ({
  key,
  text,
  value: (row) => GetDateTime(row[key] ?? null).replaceAll('/', '-'),
})
/** The kinds of lists, by their numbers: shops that are open, being set up, or closed for good. */
const kinds: Record<number, { title: Text; date?: ReportColumn<Row> }> = {
  1: { title: ['BusinessStoresDetails', '营业门店明细'] },
  2: { title: ['DecoratingStoresDetails', '装修门店明细'], date: day('openingDate', 'ShopOpenTime', '开店时间') },
  3: { title: ['CloseStoreDetails', '关闭门店明细'], date: day('closeDate', 'ShopCloseTime', '关店时间') },
}
const kindOf = ({ shopKind = 1 }: RankingQuestion) => kinds[shopKind] ?? kinds[1]

/** The number of shops by region, then by province, and below that each shop. */
const shopCounts = (levelBelow?: string): Ranking => ({
  title: (t, question) => t(...kindOf(question).title),
  takesDays: true,
  async ask({ ouIds, area, shopKind = 1 }, page) {
    const body = {
      ouIds,
      searchType: shopKind,
      ...(area && { opAreaId: area.id }),
      ...asPage(page),
      route: 'BIStoreAnalysis',
    }
    return numbered(
      await askReport<Paged>('report', 'BossExclusivePlateManagement/SearchShopDataDetails', body, {
        signal: page.signal,
      }),
      page,
    )
  },
  columns(question) {
    const { date } = kindOf(question)
    return [
      place('serialNumber', '序号'),
      frozen(word('opAreaName', 'BusinessArea', '业务地区')),
      word('generalManager', 'theaterGeneralManager', '战区总经理'),
      word('province', 'province2', '省份'),
      { ...count('shopCount', 'StoresNumber', '门店数量'), value: (row) => row.shopCount ?? 0 },
      ...(date ? [date] : []),
    ]
  },
  ...(levelBelow && {
    open: ({ opAreaId, opAreaName }, { ouIds, ouName, days, shopKind }) =>
      pageAddress(`/pages/BI/${levelBelow}/${levelBelow}`, {
        obj: { ouIds, ouName, ...biBounds(days), opAreaId, searchType: shopKind, content: opAreaName },
      }),
  }),
})

const shopName = frozen(word('shopName', 'ShopName', '店铺名称'))
/** The least price of the goods that a shop must have sold. */
const settlementGoodsAmount = 2000

export const storeRankings = {
  commodityAll: shopCounts('StoreArea'),
  StoreArea: shopCounts('ProvincialStores'),
  ProvincialStores: shopCounts(),
  storeDetails: {
    title: ['storeDetails', '门店明细'],
    open: openShop,
    async ask({ ouIds, days }, page) {
      return numbered(
        await askReport<Paged>(
          'report',
          assumed.shopsOfValue,
          { ouIds, ...biBounds(days), settlementGoodsAmount, ...asPage(page), route: 'BI_PhysicalStores' },
          { signal: page.signal },
        ),
        page,
      )
    },
    columns: [
      place('ranking', '排行'),
      shopName,
      money('settlementGoodsAmount', 'supplyAmount', '供货价金额'),
      money('payamount', 'actualSettlementAmount', '实际结算金额'),
      count('billCount', 'billCount2', '单数'),
      word('opAreaName', 'BusinessArea', '业务地区'),
    ],
  },
  SalesStatus: {
    title: ['storeTargets', '门店目标'],
    ask: byTarget('SearchSalesTargetDetails', 'BI_StoreObjectives'),
    open: openShop,
    columns: [
      place('ranking', '排行'),
      shopName,
      money('payamount', 'CompletionValue', '完成值'),
      money('saleTarget', 'TotalSalesTargetS', '总销售目标'),
      percent('completionRate', 'TaskAchievementRate', '任务达成率'),
    ],
  },
  shopperEfficiency: {
    title: ['storeAndHumanEffect', '店效人效'],
    open: ({ shopId, shopName: name }, { days }) =>
      shopAddress('/pages/BI/storePeopledetailed/storePeopledetailed', { days, shop: { id: shopId, name } }),
    async ask({ ouIds, days }, page) {
      return numbered(
        await askReport<Paged>(
          'report',
          assumed.effectsOfShops,
          { ouIds, ...biBounds(days), ...asPage(page), route: 'StoreEffect_humanEffect' },
          { signal: page.signal },
        ),
        page,
      )
    },
    columns: [
      place('ranking', '排行'),
      shopName,
      money('humanEffect', 'humanEffect', '人效'),
      money('flatEffect', 'effect', '坪效'),
      money('payamount', 'actualSettlementAmount', '实际结算金额'),
      count('employeeNum', 'employeeNum', '店员数'),
      count('sellingAreaSize', 'sellingAreaSize', '营业面积'),
    ],
  },
  memberDetails: {
    title: ['memberDetails', '会员明细'],
    empty: ['noMembersInTime', '这段时间没有会员消费或入会'],
    async ask({ ouIds, days }, page) {
      return numbered(
        await askReport<Paged>(
          'report',
          assumed.membersOfCard,
          { ouIds, ...biBounds(days), ...asPage(page), route: 'memberDetails' },
          { signal: page.signal },
        ),
        page,
      )
    },
    columns: [
      place('serialNumber', '序号'),
      { ...frozen(word('memberName', 'memberName', '会员')), below: ({ cardCode }) => cardCode },
      money('payamount', 'payamount2', '销售额'),
      count('billCount', 'billCount2', '单数'),
      { ...word('isNew', 'joinedInTime', '新会员'), value: ({ isNew }) => (isNew ? '✓' : '') },
      word('shopName', 'memberShop', '所属店铺'),
    ],
  },
} satisfies Record<string, Ranking>
