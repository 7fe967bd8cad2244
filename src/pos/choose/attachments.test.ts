import { expect, test } from 'vitest'
import { viewerOf } from './attachments'

test.each([
  ['manual.pdf', 'documentView', 3], ['manual.PDF', undefined, undefined], ['photo.final.jpeg', 'fullScreenImg', 1], ['notes', undefined, undefined], ['sizes.xlsx', 'documentView', 1], ['film.mp4', 'fullScreenImg', 2],
])('%s opens %s as %s', (name, page, type) => expect([viewerOf(name)?.page, viewerOf(name)?.type]).toEqual([page, type]))
