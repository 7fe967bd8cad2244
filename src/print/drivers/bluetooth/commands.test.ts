import { expect, test } from 'vitest'
import { CpclBuilder } from './cpcl'
import { encode } from './gb18030'
import { rasterOf } from './raster'

const cpcl = (build: (label: CpclBuilder) => CpclBuilder) =>
  new TextDecoder('gb18030').decode(build(new CpclBuilder()).getData()).split('\r\n').slice(0, -1)

test.each<[string, (label: CpclBuilder) => CpclBuilder, string[]]>([
  [
    'a label',
    (label) => label.init(2).setText(11, 0, 10, 20, '面霜').doPrint(),
    ['! 0 200 200 330 2', 'TEXT 11 0 10 20 面霜', 'PRINT'],
  ],
  [
    'a name that holds a command stays a name',
    (label) => label.setText(11, 0, 0, 0, 'a\r\nPRINT'),
    ['TEXT 11 0 0 0 a PRINT'],
  ],
  [
    'a barcode with its text',
    (label) => label.setBarcode(128, 1, 1, 80, 10, 60, '123'),
    ['BARCODE-TEXT 24 0 5', 'BARCODE 128 1 1 80 10 60 123', 'BARCODE-TEXT OFF'],
  ],
  [
    'bars from below, of a kind that nobody knows',
    (label) => label.drawBarCode(1, 2, '9', 9, true, 2, 40),
    ['VB 128 2 0 40 1 2 9'],
  ],
  ['a QR code', (label) => label.drawQrCode(1, 2, 'x', 0, 6), ['B QR 1 2  M  2 U 6 ', 'MA,x', 'ENDQR']],
  ['an upright bar', (label) => label.inverse(10, 20, 10, 100, 4), ['IL 10 20 14 20 80']],
  [
    'a page of its own',
    (label) => label.label_set_page(480, 320, 1).label_print(5, 1),
    ['! 0 200 200 320 1', 'PAGE-WIDTH 480', 'PR 0', 'FORM', 'PRINT'],
  ],
])('commands for a label printer: %s', (_case, build, lines) => expect(cpcl(build)).toEqual(lines))

test('printers get two bytes for each Chinese character, and never four', () => {
  expect(encode('a商　')).toEqual([0x61, 0xc9, 0xcc, 0xa1, 0xa1])
  expect(new TextDecoder('gb18030').decode(Uint8Array.from(encode('¥5 😀é')))).toBe('￥5 ?é')
})

test('a picture row of nine pixels takes two bytes, and grey becomes white at 180', () => {
  const pixels = [[255, 0, 0], [180, 180, 180], ...Array.from({ length: 6 }, () => [255, 255, 255]), [0, 0, 0]]
  expect(
    rasterOf({ width: 9, height: 1, data: Uint8ClampedArray.from(pixels.flatMap((pixel) => [...pixel, 255])) }),
  ).toEqual({ width: 2, rows: 1, bytes: Uint8Array.of(0x80, 0x80) })
})
