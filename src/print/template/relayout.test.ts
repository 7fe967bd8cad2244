import { expect, test } from 'vitest'
import { SET_NEW_PRINT_CONTENT } from './relayout'

const rows = (count: number) => ({ dtls: Array.from({ length: count }, () => ({})) })
const repeated = 'LODOP.ADD_PRINT_TEXTA("dtls*name",100,20,90,24,"名称");'
const lastLine = (lines: string[], count: number) =>
  SET_NEW_PRINT_CONTENT(lines.join('\r\n'), rows(count)).split('\n').pop()

test.each([
  [1, 0],
  [3, 56],
  [0, -28],
])('with %i rows in a print template the items below them move by %i, and nothing else does', (count, shift) => {
  const template = [
    'LODOP.ADD_PRINT_TEXT(90,20,90,24,"above 110");',
    repeated,
    `LODOP.ADD_PRINT_LINE(95,20, 110 ,20,0,1);`,
    'LODOP.ADD_PRINT_BARCODEA("code",110,20,90,24,"128A","110");',
    'LODOP.ADD_PRINT_RECT(110,20,90,24,0);',
  ].join('\n')
  expect(SET_NEW_PRINT_CONTENT(template, rows(count))).toBe(
    template.replace(', 110 ,', `, ${110 + shift} ,`).replace('"code",110,', `"code",${110 + shift},`),
  )
})

test.each([
  ['LODOP.ADD_PRINT_TEXTA("dtls*name*40",100,20,90,24,"");', 190],
  ['LODOP.ADD_PRINT_TEXTA("dtls*name*bold",100,20,90,60,"");', 166],
  ['LODOP.ADD_PRINT_TEXTA("dtls*name",100,20,90,30,"");', 170],
])('the rows of a print template are as far apart as %s says', (line, top) => {
  expect(lastLine([line, 'LODOP.ADD_PRINT_TEXT(110,20,90,24,"");'], 3)).toBe(
    `LODOP.ADD_PRINT_TEXT(${top},20,90,24,"");`,
  )
})

const table = 'LODOP.ADD_PRINT_TABLE(200,20,"90%",800,"tableData");'
const pageNumber = 'LODOP.ADD_PRINT_TEXT(20,600,90,18,"#");'
const goesOn = (offset: number) => `LODOP.SET_PRINT_STYLEA(0, "Offset2Top", ${offset});`
test.each([
  ['at the top of the next page', [table], goesOn(-190)],
  [
    'below the page number',
    [pageNumber, 'LODOP.SET_PRINT_STYLEA(0,"Bold",1);', 'LODOP.SET_PRINT_STYLEA(0,"ItemType",2);', table],
    goesOn(-152),
  ],
  [
    'at the top where the number follows another item',
    [pageNumber, 'LODOP.SET_PRINT_STYLEA(0,"ItemType",2);', 'LODOP.SET_PRINT_STYLEA(0,"LinkedItem",1);', table],
    goesOn(-190),
  ],
  [
    'in its own place under a heading that repeats',
    [table.replace('200', '90'), pageNumber, 'LODOP.SET_PRINT_STYLEA(0,"ItemType",1);', table],
    table,
  ],
])('a table goes on %s', (_case, lines, last) => {
  expect(lastLine(lines, 1)).toBe(last)
})
