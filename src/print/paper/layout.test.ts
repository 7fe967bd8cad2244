import { expect, test } from 'vitest'
import { createLayout, getStringWidth, handheldLayout } from './layout'

const [narrow, usual, wide] = [createLayout(30), createLayout(32), createLayout(48)]
const headings = ['商品', '零售价', '折扣', '数量', '金额']
/** Blanks are counted, so that a missing one is seen. */
const blanks = (line: string) => line.replace(/ +/g, (run) => `·${run.length}·`)

test.each([
  ['two texts end four cells before the edge', narrow.inline('左侧', '12.50'), '左侧·17·12.50'],
  ['texts that fill the line go on behind it', narrow.inline('a'.repeat(26), ''), `${'a'.repeat(26)}·26·`],
  ['three columns', narrow.inlinethree('零售价', '数量', '金额'), '零售价·4·数量·6·金额·6·'],
  ['a third of 32 cells is none', usual.inlinethree('a'.repeat(10), 'b', 'c'), `${'a'.repeat(10)}b·9·c·9·`],
  ['four columns', narrow.inlinefour('零售价', '折扣', '数量', '金额'), '零售价·3·折扣·4·数量·5·金额'],
  [
    'four columns of a handheld',
    handheldLayout.inlinefour('零售价', '折扣', '数量', '金额'),
    '零售价·15·折扣·17·数量·17·金额',
  ],
  [
    'five columns: one that is full takes the next',
    narrow.inlinefive(...headings),
    '商品·2·零售价·6·折扣·2·数量·2·金额·2·',
  ],
  ['five columns of 6.4 cells', usual.inlinefive(...headings), '商品·2·零售价折扣·2·数量·2·金额·2·'],
  ['five columns of a handheld', handheldLayout.inlinefive(...headings), '商品·10·零售价·4·折扣·6·数量·6·金额·6·'],
  ['numbers never touch', usual.inlinefive('衬衫', '1299.5', '1', '2', '2599'), '衬衫·2·1299.5·1·1·5·2·5·2599·2·'],
  [
    'a line is left to its printer where a text is too long for it',
    handheldLayout.inlinefour('a', 'b', '一二三四五六', '七八九十'),
    'a·23·b·17·一二三四五六·1·七八九十',
  ],
  ['a title in the middle', wide.fillAround('小票', '-'), `${'-'.repeat(22)}小票${'-'.repeat(22)}`],
  ['an odd cell goes to the left', narrow.fillAround('abcde'), '·13·abcde·12·'],
])('the layout of a receipt line: %s', (_case, line, expected) => expect(blanks(line)).toBe(expected))

test('only Chinese characters are two cells wide', () =>
  expect(['商', '：￥', 'abc', ''].map(getStringWidth)).toEqual([2, 2, 3, 0]))
