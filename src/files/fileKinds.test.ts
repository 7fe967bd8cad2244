import { expect, test } from 'vitest'
import { getSuffix, kindOfFile, usualViewers } from './fileKinds'

test.each([
  ['manual.pdf', 'pdf', 'documentView?type=3'],
  ['PHOTO.JPG', 'image', 'fullScreenImg?type=1'],
  ['photo.final.jpeg', 'image', 'fullScreenImg?type=1'],
  ['notes', undefined, undefined],
  ['sizes.xlsx', 'excel', 'documentView?type=1'],
  ['film.mp4', 'video', 'fullScreenImg?type=2'],
  ['plans.rar', 'archive', undefined],
])('%s is of kind %s and opens %s', (name, kind, page) => {
  expect(kindOfFile(name)).toBe(kind)
  expect(
    usualViewers[getSuffix(name) ?? '']?.('x')
      ?.split(/\/(?=\w+\?)/)[1]
      ?.split('&')[0],
  ).toBe(page)
})
