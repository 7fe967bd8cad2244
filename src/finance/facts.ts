import type { Text } from '@/api'

/** One line of a record's card: an amount, unless it says otherwise. */
export interface Fact<Row> {
  key: keyof Row
  text: Text
  form?: 'text' | 'count'
  /** What is still owed, and what the service costs. */
  tone?: 'owed' | 'fee'
}
