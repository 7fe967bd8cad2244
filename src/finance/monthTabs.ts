import type { Text } from '@/api'

/** The months of a year as tabs above a list. Some services count them from 0. */
export const monthTabs = <Q extends { month: number }>(firstMonth: 0 | 1) =>
  Array.from({ length: 12 }, (_, index) => ({
    text: ['monthNumber', '{0}月', index + 1] as Text,
    fields: { month: index + firstMonth } as Partial<Q>,
  }))
