import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useLocalDatabase } from '#test/localDatabase'
import { openPage } from '#test/openPage'
import { deleteInformation, insertSql, queryTotal } from '@/localdb'

let page: Awaited<ReturnType<typeof openPage>>
beforeEach(async () => {
  useLocalDatabase()
  await insertSql(
    'stocktakingDetail',
    [1, 2, 3].map((skuId) => ({ billCode: skuId < 3 ? 'PD1' : 'PD2', locationCode: '', skuId, batchNo: '' })),
  )
  page = await openPage('pages/inv/about/dbDiagnose', { replies: { 'InvAddLogManagement/AddInvLogList': null } })
})
afterEach(() => page.close())

const logged = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))

test('a database diagnosis is shown line by line, and reported unchanged', async () => {
  await page.tap('上报诊断结果')
  await logged('请先点"开始诊断"再上报')
  await page.type('盘点单号(可选, 填了会按单号计数)', ' PD1 ')
  await page.tap('开始诊断')
  await logged('诊断完成')
  expect(page.text()).toMatch(
    /库文件: _doc\/inv\.db 大小 \d+\.\d KB .*完整性检查: ok\(未损坏\) .*表 stocktakingDetail: 3 行, 按单号=2 .*表 sqlite_sequence: 1 行 /,
  )
  await page.tap('上报诊断结果')
  await logged('上报成功')
  const [[entry]] = page.requests
    .filter(({ name }) => name === 'InvAddLogManagement/AddInvLogList')
    .map(({ body }) => body as Record<string, string>[])
  expect(entry).toMatchObject({ apiKey1: 'invDbDiagnose', apiKey2: 'diagnose', content: '盘点本地数据库诊断-diagnose' })
  expect(JSON.parse(entry.contentTwo)).toMatchObject({
    diagnose: { billCode: 'PD1', integrity: ['ok'] },
    salvage: null,
    upload: null,
  })
})

test('a database repair asks for confirmation, and fails without a rescued copy', async () => {
  await page.tap('一键修复', '取消')
  expect(page.text()).toContain('点击"开始诊断"检查')
  await page.tap('一键修复', '确定')
  await logged('!! 修复失败: 抢救库校验失败, 请先执行"抢救导出": 没有抢救库')
})

test('a database repair that would lose counted lines says how many, and when the copy was made', async () => {
  const line = (skuId: number) => ({ billCode: 'PD3', locationCode: '', skuId, batchNo: '', firstQty: 1 })
  await insertSql('stocktakingDetail', [line(1), line(2)])
  await page.tap('抢救导出')
  await logged('可点"上传抢救库"')
  await deleteInformation('stocktakingDetail', { skuId: 1, billCode: 'PD3' })
  await insertSql('stocktakingDetail', [line(3), line(4)])
  await page.tap('一键修复', '确定')
  await vi.waitFor(() => page.find('仍然修复'))
  expect(page.text()).toMatch(
    /本机 3 行，抢救库 2 行（\d\d:\d\d 导出）。\s修复后，本机的 2 行会丢失，抢救库的 1 行会恢复。/,
  )
  await page.tap('取消')
  await logged('已取消, 没有改动')
  expect(await queryTotal('stocktakingDetail', 'firstQty')).toBe(3)
})
