import type { EChartsCoreOption } from 'echarts/core'
import type { Translate } from '@/api'
import { biBounds, type BiQuestion } from '@/reports/bi'
import { askReport } from '@/reports/question'
import { chartOf } from '@/reports/shown'

/** The company's sales: in shops, online and wholesale. The channels are identified by their Chinese names. */
export interface GrossSales {
  totalAmount?: number
  posAmount?: number
  moreAmount?: number
  saleFxList?: { fxName: string; fxScore: number | string }[] | null
  days?: string[] | null
  data?: { qsName: string; qsAmounts: number[] }[] | null
}

export const askSales = async ({ ouIds, days }: BiQuestion, signal: AbortSignal) =>
  (await askReport<GrossSales | null>(
    'report',
    'BossFlagshipManagement/SearchFlagShipSale',
    { route: 'seGrossSales', ouIds, ...biBounds(days) },
    { signal },
  )) ?? {}

export const trendOf = ({ days, data }: GrossSales, t: Translate) => {
  const amounts = (name: string) => data?.find(({ qsName }) => qsName === name)?.qsAmounts ?? []
  return chartOf(
    days ?? [],
    [
      { name: t('NewRetail', '新零售'), values: amounts('新零售'), color: '#3F4CE8' },
      { name: t('WholesaleSale', '批销'), values: amounts('批销'), color: '#F96400' },
    ],
    { inView: 4, isCurved: true },
  )
}

interface Part {
  name: string
  /** The part's share of the whole ring, in percent. */
  value: number
  /** The percentage on the label: of all sales in the inner ring, of wholesale or of retail in the outer one. */
  share: number
  color: string
}
/** The inner ring has wholesale and retail, the outer one retail by sales channel. A part with more returns than sales is left out. */
export function partsOf({ saleFxList }: GrossSales, t: Translate): Record<'inner' | 'outer', Part[]> {
  const share = (name: string) => Math.max(0, Number(saleFxList?.find(({ fxName }) => fxName === name)?.fxScore) || 0)
  const [wholesale, retail, offline, online] = ['批销', '零售', '线下', '线上'].map(share)
  const ofRetail = (part: number) => (part / 100) * (100 - wholesale)
  return {
    inner: [
      { name: t('WholesaleSale', '批销'), value: wholesale, share: wholesale, color: '#FFB400' },
      { name: t('Retail', '零售'), value: retail, share: retail, color: '#F87B27' },
    ],
    outer: [
      { name: t('WholesaleSale1', '批发销售'), value: wholesale, share: wholesale ? 100 : 0, color: '#2F56FF' },
      { name: t('Offline', '线下'), value: ofRetail(offline), share: offline, color: '#06CB93' },
      { name: t('online', '线上'), value: ofRetail(online), share: online, color: '#783DFF' },
    ],
  }
}
export function ringsOf(sales: GrossSales, t: Translate): EChartsCoreOption {
  const { inner, outer } = partsOf(sales, t)
  // A narrow segment has no room for its name, except in the outer ring.
  const thin = 8
  const data = (parts: Part[], least = 0) =>
    parts
      .filter(({ value }) => value > 0)
      .map(({ name, value, share, color }) => ({
        name,
        value,
        itemStyle: { color },
        label: { show: value >= least, formatter: `${name}\n${Math.round(share * 100) / 100}%` },
      }))
  const ring = { type: 'pie', silent: true, minAngle: 1 }
  return {
    series: [
      {
        ...ring,
        radius: ['0%', '39%'],
        data: data(inner, thin),
        label: { position: 'inside', color: '#fff', fontSize: 11 },
        labelLine: { show: false },
      },
      {
        ...ring,
        radius: ['40%', '60%'],
        data: data(outer),
        label: { color: '#667085', fontSize: 11 },
        labelLine: { length: 14, length2: 6, lineStyle: { type: 'dashed' } },
      },
    ],
  }
}
