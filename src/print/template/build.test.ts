import { expect, test } from 'vitest'
import { PrintJob } from '../service/PrintJob'
import { TEAMPLATE_BUILD } from './build'
import type { PrintRecord, TemplatePlugin } from './columns'
import { readTemplate } from './statements'

/** The items that a template makes of its bills, by the fields that count. */
function build(
  template: string,
  data: PrintRecord | PrintRecord[],
  { plugin = {}, isBatch = false }: { plugin?: TemplatePlugin; isBatch?: boolean } = {},
) {
  const job = new PrintJob()
  const { statements } = readTemplate(template)
  if (Array.isArray(data))
    data.forEach((_bill, index) => TEAMPLATE_BUILD(job, data, index * 300, statements, plugin, index, isBatch))
  else TEAMPLATE_BUILD(job, data, 0, statements, plugin)
  return job.ItemDatas
}
const texts = (items: ReturnType<typeof build>) =>
  items.map(({ itemname, top, height, content }) => [itemname, top, height, content])

test('each row of a list has text and styles, and a bill field that is missing or 0 is empty', () => {
  const items = build(
    `LODOP.ADD_PRINT_TEXTA("dtls*name*40",100,20,90,24,"");
     LODOP.SET_PRINT_STYLEA(0,"Bold",1);
     LODOP.SET_PRINT_STYLEA(0,"ItemName","x");
     LODOP.ADD_PRINT_TEXTA("total",200,20,90,24,"");
     LODOP.ADD_PRINT_TEXTA("none",220,20,90,24,"");
     LODOP.ADD_PRINT_TEXTA("gone*name",240,20,90,24,"");`,
    { dtls: [{ name: 'A' }, { name: 0 }, {}], total: 0 },
  )
  expect(texts(items)).toEqual([
    ['name', 100, 24, 'A'],
    ['name', 124, 24, '0'],
    ['x', 148, 24, ''],
    ['total', 200, 24, ''],
    ['none', 220, 24, ''],
  ])
  expect(items.map(({ bold }) => bold)).toEqual([1, 1, 1, undefined, undefined])
})

test('a barcode or picture without a value is empty, and its styles affect nothing else', () => {
  const template = `LODOP.ADD_PRINT_TEXTA("total",1,2,3,4,"");
    LODOP.ADD_PRINT_BARCODEA("expressNo",1,2,3,4,"128A","");
    LODOP.SET_PRINT_STYLEA(0,"FontSize",30);
    LODOP.ADD_PRINT_IMAGE(1,2,3,4,"");
    LODOP.SET_PRINT_STYLEA(0,"Stretch",2);`
  expect(build(template, { total: 9 }, { plugin: { imageKey: 'logo' } })).toMatchObject([
    { content: '9', fontsize: 9 },
    { type: 'barcode', content: '', fontsize: 30 },
    { type: 'image', content: '', stretch: 2 },
  ])
})

test('each of several bills prints below the last, with its own links, and shows dates and 0', () => {
  const template = `LODOP.PRINT_INITA(0,0,"210mm","297mm","x");
    LODOP.ADD_PRINT_TEXTA("dtls*name*40",100,20,90,24,"");
    LODOP.ADD_PRINT_TEXTA("dtls%name",150,20,90,24,"");
    LODOP.ADD_PRINT_TEXTA("at",200,20,90,24,"");
    LODOP.SET_PRINT_STYLEA(0,"ItemName","lines");
    LODOP.ADD_PRINT_TEXT("10",20,90,24,"签字");
    LODOP.SET_PRINT_STYLEA(0,"LinkedItem","lines");`
  const items = build(template, [{ dtls: [{ name: 'A' }, { name: 'B' }], at: '2024-03-05T00:09:10Z' }, { at: 0 }], {
    isBatch: true,
  })
  expect(texts(items)).toEqual([
    ['name', 100, 24, 'A'],
    ['name', 140, 24, 'B'],
    ['name', 150, 30, 'A'],
    ['name', 174, 30, 'B'],
    ['lines0', 200, 24, '2024/03/05 08:09:10'],
    [undefined, 10, 24, '签字'],
    ['lines1', 500, 24, '0'],
    [undefined, 310, 24, '签字'],
  ])
  expect(items.map(({ linkeditem }) => linkeditem).filter(Boolean)).toEqual(['lines0', 'lines1'])
})

test.each([
  ['named columns', '"dtls/名\\/称:name/数量:件:qty"', '名/称'],
  ['the bill’s own columns', '"dtls"', '商品'],
  ['a designed table', '"<style>table{width:100%}</style>[[dtls+品名:name,数量:qty]]<tfoot></tfoot>"', '品名'],
])('a template prints a table from %s', (_case, content, heading) => {
  const plugin = { dtlsColumn: [{ label: '商品', prop: 'name' }] }
  const [table] = build(
    `LODOP.ADD_PRINT_TABLE(80,"5%",90,700,${content});`,
    { dtls: [{ name: '上衣', qty: 2 }] },
    { plugin },
  )
  expect(table).toMatchObject({
    type: 'table',
    top: 80,
    left: '5%',
    content: expect.stringContaining(`>${heading}</th>`),
  })
  expect(table.content).toContain('>上衣</td>')
})

test("a template can't reach the PC's files, nor the methods that every object inherits", () => {
  const template = `LODOP.WRITE_FILE_TEXT(0,"C:\\\\a.bat","LODOP.ADD_PRINT_SHAPE(");LODOP.constructor("x");LODOP.post("writefiletext");
    LODOP.ADD_PRINT_TABLE(1,2,3,4,"unknown");LODOP.ADD_PRINT_BARCODEA("code",1,2,3,4,"128A","");`
  expect(build(template, { code: 'DB1' })).toMatchObject([{ type: 'barcode', shapetype: '128A', content: 'DB1' }])
})

test('a text command without a content argument prints the value of the bill', () => {
  const template =
    'LODOP.ADD_PRINT_TEXTA("detailList*skuName",100,20,90,24);LODOP.ADD_PRINT_TEXTA("billCode",9,20,90,24);'
  const items = build(template, { billCode: 'XS1', detailList: [{ skuName: '上衣' }, { skuName: '裤子' }] })
  expect(texts(items).map((text) => text.at(-1))).toEqual(['上衣', '裤子', 'XS1'])
})
