import { call, type Text } from '@/api'
import { guide } from '@/guider/guide'

/** One of the guide's figures, with its change from the previous period. The days of its chart come newest first. */
export interface Indicator {
  day: number
  moreThanYesterday: number
  week: number
  moreThanLastWeek: number
  month: number
  moreThanLastMonth: number
  total: number
  nearSevenDays: { monthDay: string; data: number }[] | null
  nearThirtyDays: { monthDay: string; data: number }[] | null
}
export interface IndicatorTab {
  /** The tab's name in the page's address. */
  id: string
  text: Text
  unit: Text
  method: string
  /** The right that shows it among the tabs. */
  perssion?: string
}
const piece: Text = ['Pen', '笔']
const person: Text = ['people', '人']
const yuan: Text = ['element', '元']
export const menuTabs: IndicatorTab[] = [
  { id: '1', text: ['BeSingular', '成单数'], unit: piece, method: 'Bill', perssion: 'performance_odd' },
  { id: '3', text: ['fanTarget1', '粉丝数'], unit: person, method: 'Fan', perssion: 'performance_fans' },
  { id: '4', text: ['memberNum1', '会员数'], unit: person, method: 'Member', perssion: 'performance_member' },
  { id: '5', text: ['payamount2', '销售额'], unit: yuan, method: 'Sale', perssion: 'performance_volume' },
  { id: '6', text: ['StockSoldOut', '库存售罄'], unit: ['', ''], method: '', perssion: 'performance_stockSoldOut' },
]
/** This figure has no tab, and is only opened by its address. */
const performance: IndicatorTab = { id: '2', text: ['performanceAmount1', '业绩额'], unit: yuan, method: 'Performance' }

export const permitted = () => menuTabs.filter(({ perssion }) => guide.can(perssion!))
/** The figure named by the address, or the first one that the guide may see. */
export const tabToShow = (id: string) =>
  id === performance.id ? performance : (permitted().find((tab) => tab.id === id) ?? permitted()[0])

export const askIndicator = ({ method }: IndicatorTab, signal: AbortSignal) =>
  call.post<Indicator>('wx', `GuiderV2/${method}`, { shopId: guide.shopId }, { signal })
