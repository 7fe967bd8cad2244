import { afterEach, expect, test, vi } from 'vitest'
import { openPage, refused, storeUser } from '#test/openPage'
import { storage } from '#test/storage'

const employee = 'EmployeeManagement/GetLoginUserEmployeeDto'
const stocks = [
  { stockId: 20, stockId_StockName: '中心仓' },
  { stockId: 21, stockId_StockName: 'Outlet A 仓' },
  { stockId_StockName: '外借仓' },
]
const open = (options: Parameters<typeof openPage>[1] = {}) =>
  openPage('pages/Buyer/scanSetting/scanSetting', { replies: { [employee]: { employeeStocks: stocks } }, ...options })

let page: Awaited<ReturnType<typeof openPage>>
afterEach(() => page.close())

test('a warehouse is found by a part of its name, chosen, shown, and marked the next time', async () => {
  page = await open()
  await page.tap('请选择')
  await vi.waitFor(() => page.find('选择仓库'))
  await page.type('请输入查询信息', ' outlet a')
  expect(page.text()).not.toContain('中心仓')
  await page.tap('Outlet A 仓')
  expect([storage.get('SCAN_DEFAULT_WAREHOUSE_ID'), page.text()]).toEqual([
    '21',
    expect.stringContaining('Outlet A 仓'),
  ])

  await page.tap('Outlet A 仓')
  const marked = () => document.querySelector('[aria-pressed="true"]')?.textContent
  expect(marked()).toBe('Outlet A 仓')
  await page.tap('外借仓')
  expect(storage.get('SCAN_DEFAULT_WAREHOUSE_ID')).toBe('')
  await page.tap('外借仓')
  expect(marked()).toBe('外借仓')
})

test('a store user sees the shop’s warehouse and can’t change it', async () => {
  page = await open({
    user: storeUser,
    storage: { CurrentShop: { id: 11, name: '人民路店', code: 'S11', stockId: 21, stockName: '人民路店仓' } },
  })
  await page.tap('人民路店仓')
  expect(page.stack.top?.route).toBe('pages/Buyer/scanSetting/scanSetting')
})

test('a refusal to list the warehouses is shown, and the old choice stays', async () => {
  page = await open({
    replies: { [employee]: refused('没有员工档案') },
    storage: { SCAN_DEFAULT_WAREHOUSE_NAME: '中心仓' },
  })
  await page.tap('中心仓')
  await vi.waitFor(() => page.find('没有员工档案'))
  expect(page.text()).toMatch(/没有员工档案 重试/)
  expect(storage.get('SCAN_DEFAULT_WAREHOUSE_NAME')).toBe('中心仓')
})
