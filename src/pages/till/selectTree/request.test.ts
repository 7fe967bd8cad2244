import { expect, test } from 'vitest'
import type { TreeSelectRequest } from '@/select'
import { pageOfRows, requestFields, searchField } from './request'

const request = (queryKey: string, params?: object) => ({ queryKey, params }) as TreeSelectRequest

test.each([
  ['a tree, searched here', 'ouName', { ouType: 2 }, undefined],
  ['a field of the request', 'SearchKey', { searchKey: '' }, 'searchKey'],
  ['a paged service takes it unnamed', 'SearchKey', { SkipCount: 0 }, 'SearchKey'],
  ['a list that comes whole', 'SearchKey', { dictName: 'X' }, undefined],
  ['no parameters at all', 'categoryName', undefined, undefined],
])('the request field that takes the search text: %s', (_case, queryKey, params, field) =>
  expect(searchField(request(queryKey, params))).toBe(field),
)

test("the next page is requested with the opener's own parameter names", () => {
  expect(requestFields(request('', { skipCount: 0, maxResultCount: 20 }), '', 20)).toEqual({
    skipCount: 20,
    maxResultCount: 20,
  })
})

test.each([
  ['a list', [{}, {}], 2],
  ['a page', { items: [{}, {}], totalCount: 9 }, 9],
  ['nothing', null, 0],
])('the total number of rows when the service answers with %s', (_case, result, totalCount) => {
  expect(pageOfRows(request('', { SkipCount: 0 }), result, 0).totalCount).toBe(totalCount)
  // Without an offset a second request would bring the same rows again.
  expect(pageOfRows(request(''), result, 0).totalCount).toBe(Math.min(2, totalCount))
})
