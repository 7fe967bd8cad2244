import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { insertSql } from '@/localdb'
import { countedLine, forgetOrders, openOrder } from '#test/countedOrder'
import { useLocalDatabase } from '#test/localDatabase'

useLocalDatabase()
let page: Awaited<ReturnType<typeof openOrder>>
beforeEach(forgetOrders)
afterEach(() => page.close())

test('a backup uploads all counted lines as a table, and is registered only if that succeeds', async () => {
  page = await openOrder({
    'FileTransfer/Upload': [{ isSuccess: false }],
    'InvStockcountManagement/CreateFileBackup': null,
  })
  await page.tap('更多', '备份盘点数据')
  await vi.waitFor(() => page.find('没有盘点数据'))
  await insertSql('stocktakingDetail', [countedLine(1, 5, '=1+1', { productName: '上衣 "大", 白' }), countedLine(2, 9)])
  await page.tap('更多', '备份盘点数据')
  await vi.waitFor(() => page.find('上传失败，请重试'))
  expect(page.sent('InvStockcountManagement/CreateFileBackup')).toEqual([])

  page.replies['FileTransfer/Upload'] = [
    { isSuccess: true, sourceFileName: 'export.csv', fileKey: 'files/1', fileSize: 9 },
  ]
  await page.tap('更多', '备份盘点数据')
  await vi.waitFor(() => page.find('上传成功，还没有提交'))
  expect(page.sent('InvStockcountManagement/CreateFileBackup')).toEqual([
    { stockcountOrderId: 7, fileName: 'export.csv', fileUrl: 'files/1' },
  ])
  const form = page.requests.filter((request) => request.name === 'FileTransfer/Upload').at(-1)!.body as FormData
  const rows = (await (form.get('file') as File).text()).trim().split('\r\n')
  expect(rows).toHaveLength(3)
  expect(rows[2]).toContain('691,S1,5,1,PD7,"上衣 ""大"", 白"')
  // A zone's name must not become a formula in a spreadsheet.
  expect(rows[2]).toContain(`,'=1+1,`)
})
