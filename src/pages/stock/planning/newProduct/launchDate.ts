import { dateText, isKnownDate } from '@/common'

const never = '3000-12-31T00:00:00Z'

/** A day as orders keep it, "2026-03-01"; empty for none, which the back end also writes as the year 1 or 3000. */
export function launchDay(date: unknown) {
  const text = String(date ?? '')
  if (!isKnownDate(text)) return ''
  return /^\d{4}-\d\d-\d\d$/.test(text) ? text : dateText(text, 'Y-m-d')
}

/** The first day on which goods may be sold. The organisation's own day takes precedence. */
export const launchDateOf = ({ saleDate, ouSaleDate }: { saleDate?: string; ouSaleDate?: string }) =>
  launchDay(ouSaleDate && ouSaleDate !== never ? ouSaleDate : saleDate)
