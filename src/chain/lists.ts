import type { ListKind } from '@/lists'
import { chainDocuments, type ChainDocument } from './gateway'

const isEmpty = (value: unknown) => value === '' || value === undefined || (Array.isArray(value) && !value.length)
/** Leaves out filters that the user hasn't set. */
export const withoutEmpty = (query: object) =>
  Object.fromEntries(Object.entries(query).filter(([, value]) => !isEmpty(value)))

/** The request of a list (`ListKind`) of the chain's documents. */
export const chainListRequest = <Q extends object, Row extends object>(
  document: ChainDocument,
  path: string,
): Pick<
  ListKind<Q, Row, unknown, { data: Row[] } | null>,
  'pageKey' | 'pageFields' | 'isNumbered' | 'ask' | 'rows'
> => ({
  pageKey: document,
  pageFields: ['page', 'size'],
  isNumbered: true,
  async ask(body, { signal }) {
    const { page, size, ...query } = body as { page: number; size: number }
    return (await chainDocuments(document).post(path, { ...query, pageRequest: { page, size } }, { signal })).data
  },
  rows: (answer) => ({ items: answer?.data ?? [] }),
})
