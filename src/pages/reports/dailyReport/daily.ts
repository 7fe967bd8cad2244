import { call, type Text } from '@/api'
import type { PageOfRows } from '@/components'
import type { ChosenDays } from '@/lists'
import { pageAddress } from '@/platform'
import { askReport, utcBounds } from '@/reports/question'
import type { SearchFields } from '@/reports/search'
import type { Figure, ReportColumn } from '@/reports/shown'
import { asker } from '@/reports/whose'

/** The filters that travel from the theatres down to the goods. */
type Filters = Pick<
  SearchFields,
  'theaterGeneralManager' | 'marketLeader' | 'customerIds' | 'areaParentIds' | 'opAreaIds'
>
export const noFilters: Filters & Pick<SearchFields, 'customerIdName' | 'areaParentIdName' | 'opAreaIdsName'> = {
  theaterGeneralManager: '',
  marketLeader: '',
  customerIds: [],
  customerIdName: '',
  areaParentIds: [],
  areaParentIdName: '',
  opAreaIds: [],
  opAreaIdsName: '',
}
export interface DailyQuestion extends Filters {
  days: ChosenDays
  ouIds: number[]
  ouName: string
}

export interface Theatre {
  opAreaId: number
  opAreaName: string
  isOpareaShop: boolean
  amount: number
}
export interface Province {
  seq: number
  areaParentId: number
  areaParentName?: string
  opAreaId: number
  opAreaName: string
  isOpareaShop?: boolean
  customerCount: number
  shopCount: number
  payamount: number
  billCount: number
  qty: number
  oneOrderPrice: number
  numberofConsumers: number
  custPrice: number
  numberPiecesPerCapita: number
  perCapitaUnitPrice: number
  associateRateRadio: number
}

const ask = <Answer>(method: string, question: object, signal: AbortSignal) =>
  askReport<Answer>('retailreport', `BiReportDay/${method}`, question, { signal, lock: { customer: 'customerId' } })
const bounds = (days: ChosenDays) => {
  const [startTime, endTime] = utcBounds(days)
  return { startTime, endTime }
}
const routeName = 'biReportDay'

export async function askTheatres({ days, ouIds, ouName, ...filters }: DailyQuestion, signal: AbortSignal) {
  const { theaterGeneralManager, marketLeader, customerIds, areaParentIds, opAreaIds } = filters
  return (
    (await ask<Theatre[] | null>(
      'GetBiReportData',
      {
        ouIds,
        ouName,
        routeName,
        customerId: 0,
        ...bounds(days),
        areaParentIds,
        opAreaIds,
        theaterGeneralManager,
        marketLeader,
        customerIds,
      },
      signal,
    )) ?? []
  )
}

export async function askProvinces(
  { days, ouIds, opAreaIds, theaterGeneralManager, marketLeader, customerIds }: DailyQuestion,
  { opAreaId, opAreaName, isOpareaShop }: Theatre,
  signal: AbortSignal,
) {
  const rows = await ask<Province[] | null>(
    'GetBiReportDataDtl',
    {
      ouIds,
      routeName,
      customerId: 0,
      areaParentId: opAreaId,
      isOpareaShop,
      opAreaId: 0,
      opAreaIds,
      shopId: 0,
      theaterGeneralManager,
      marketLeader,
      customerIds,
      ...bounds(days),
    },
    signal,
  )
  return (rows ?? []).map((row, index) => ({
    ...row,
    seq: row.seq ?? index + 1,
    areaParentName: opAreaName,
    isOpareaShop,
  }))
}

const figures: [key: keyof Province, text: Text, form: 'number' | 'money' | 'rate'][] = [
  ['payamount', ['actual', '实收金额'], 'money'],
  ['billCount', ['billCount2', '单数'], 'number'],
  ['qty', ['saleQty', '销售数量'], 'number'],
  ['customerCount', ['csouterNumber', '客户数量'], 'number'],
  ['shopCount', ['ShopCount', '店铺数量'], 'number'],
  ['oneOrderPrice', ['oneprices', '单单价'], 'money'],
  ['numberofConsumers', ['Numberofconsumers', '消费人次'], 'number'],
  ['custPrice', ['customerUnitPrice', '客单价'], 'money'],
  ['numberPiecesPerCapita', ['Numberpieces', '人均件数'], 'money'],
  ['perCapitaUnitPrice', ['Percapitaunitprice', '人均件单价'], 'money'],
  ['associateRateRadio', ['jointRate', '连带率'], 'rate'],
]
/** The name comes first and opens the province. The rank is shown below it. */
export const provinceColumns: ReportColumn<Province>[] = [
  { key: 'opAreaName', text: ['province2', '省份'], below: ({ seq }) => `#${seq}` },
  ...figures.map(([key, text, form]) => ({ key, text, form })),
]
export const provinceFigures = (row: Province | undefined, t: (...text: Text) => string): Figure[] =>
  figures.map(([key, text, form]) => ({
    text: t(...text),
    value: row?.[key] as number | undefined,
    form,
    unit: key === 'payamount' ? t('element', '元') : undefined,
  }))

/** The subject of the details: a province, or a store user's own shop. */
export interface DetailsInput {
  searchData: DailyQuestion
  areaParentName: string
  opAreaName: string
  areaParentId: number
  opAreaId: number
  isOpareaShop: boolean
}
export const detailsAddress = (searchData: DailyQuestion, province?: Province) => {
  const { areaParentName = '', opAreaName = '', areaParentId = 0, opAreaId = 0, isOpareaShop = false } = province ?? {}
  return pageAddress('/pages/Report/biReportDay/biReportDayDetail', {
    params: { searchData, areaParentName, opAreaName, areaParentId, opAreaId, isOpareaShop } satisfies DetailsInput,
  })
}

/** Goods by product or by single size, each with a filter of its own. */
export interface DetailsQuestion {
  days: ChosenDays
  detailType: 0 | 1
  productCode: string
  productName: string
  barcode: string
}
const bodyOf = (
  { searchData, areaParentId, opAreaId, isOpareaShop }: DetailsInput,
  { days }: Pick<DetailsQuestion, 'days'>,
) => {
  const { ouIds, customerIds, theaterGeneralManager, marketLeader } = searchData
  return {
    ouIds,
    areaParentId,
    opAreaId,
    isOpareaShop,
    customerIds,
    theaterGeneralManager,
    marketLeader,
    shopId: 0,
    customerId: 0,
    ...bounds(days),
  }
}
export const askSummary = async (input: DetailsInput, question: Pick<DetailsQuestion, 'days'>, signal: AbortSignal) =>
  (
    await ask<Province[] | null>(
      'GetBiReportDataDtl',
      { ...bodyOf(input, question), shopName: asker().shop?.name ?? '' },
      signal,
    )
  )?.[0] ?? null

export interface GoodsRow {
  productCode: string
  productName: string
  barcode?: string
  qty: number
  retailAmount: number
  dtlSpecvalueNames?: { specCode: string; specValue: string }[] | null
}
export async function askGoods(
  input: DetailsInput,
  question: DetailsQuestion,
  { skip, take, signal }: { skip: number; take: number; signal: AbortSignal },
): Promise<PageOfRows<GoodsRow>> {
  const { detailType, productCode, productName, barcode } = question
  const { items, totalCount } = await ask<Partial<PageOfRows<GoodsRow>>>(
    detailType ? 'GetSkuList' : 'GetProductList',
    { ...bodyOf(input, question), productCode, productName, barcode, SkipCount: skip, MaxResultCount: take },
    signal,
  )
  return { items: items ?? [], totalCount: totalCount ?? 0 }
}
const spec =
  (code: string) =>
  ({ dtlSpecvalueNames }: GoodsRow) =>
    dtlSpecvalueNames?.find(({ specCode }) => specCode === code)?.specValue ?? ''
const goods: ReportColumn<GoodsRow>[] = [
  { key: 'productName', text: ['goods', '商品'], frozen: true, below: ({ productCode }) => productCode },
  { key: 'retailAmount', text: ['retailAmounts', '零售金额'], form: 'money' },
  { key: 'qty', text: ['saleQty', '销售数量'], form: 'number' },
]
export const goodsColumns = [
  goods,
  [
    ...goods,
    { key: 'color', text: ['Colour', '颜色'], value: spec('Color') },
    { key: 'size', text: ['goodsSize', '尺码'], value: spec('Size') },
    { key: 'barcode', text: ['BarCode', '条码'] },
  ],
] as ReportColumn<GoodsRow>[][]

/** The areas that a shop belongs to. If they can't be loaded, they are left out without a message. */
export const askShopPlace = (shopid: number) =>
  call
    .get<{ areaParentName: string; opAreaName: string }>(
      'retailreport',
      'BiReportDay/GetShopAndAreaName',
      { shopid },
      { quiet: true },
    )
    .catch(() => undefined)
