import { expect, test } from 'vitest'
import { readTemplate } from './statements'

const read = (text: string) => readTemplate(text).statements.map(({ name, args }) => [name, ...args])

test.each([
  [
    'numbers and texts',
    'LODOP.ADD_PRINT_TEXT(10, -2.5 ,"5%",20,"单号");',
    [['ADD_PRINT_TEXT', 10, -2.5, '5%', 20, '单号']],
  ],
  [
    'signs within a text',
    String.raw`LODOP.PRINT_INIT("a,b);c \"d\" \\");LODOP.PRINT_INIT("");`,
    [
      ['PRINT_INIT', 'a,b);c "d" \\'],
      ['PRINT_INIT', ''],
    ],
  ],
  ['a command over two lines', 'LODOP.PRINT_INIT(\r\n"x");\r\n\r\nLODOP.PRINT();', [['PRINT_INIT', 'x'], ['PRINT']]],
  ['what is no literal', 'LODOP.PRINT_INIT(alert(1));LODOP.PRINT_INIT("x"+"y");fetch("x");LODOP.PRINT();', [['PRINT']]],
  [
    'a command hidden in another one’s text',
    'LODOP.WRITE_FILE_TEXT(x,"LODOP.ADD_PRINT_SHAPE(1)");LODOP.PRINT();',
    [['PRINT']],
  ],
])('reading the commands of a print template: %s', (_case, template, statements) => {
  expect(read(template)).toEqual(statements)
})
