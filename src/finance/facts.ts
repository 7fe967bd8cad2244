import type { Text } from '@/api'

/** One line of a record's card; an amount by default. */
export interface Fact<Row> {
  key: keyof Row
  text: Text
  form?: 'text' | 'count'
  /** Highlights what is still owed, and what the service costs. */
  tone?: 'owed' | 'fee'
}
