import type { World } from '../world'
import { orders } from './orders'
import { printValue } from './orderViews'

const escaped = (value: unknown) => String(value ?? '').replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)
const row = (...cells: unknown[]) => `<tr>${cells.map((cell) => `<td>${escaped(cell)}</td>`).join('')}</tr>`

/** The page behind the code on a receipt. The code holds the order's number among other things. */
export function receiptPage(world: World, code = ''): string | undefined {
  const order = orders(world).find(({ billCode }) => code.split('@@').includes(billCode))
  if (!order) return undefined
  const { shopName, billCode, payamount, detailList } = printValue(world, order)
  return `<!doctype html><html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>电子小票</title>
<style>body{max-width:420px;margin:24px auto;padding:0 16px;font:16px/1.6 sans-serif}table{width:100%}td:last-child{text-align:right}</style>
<h1>${escaped(shopName)}</h1><p>单号 ${escaped(billCode)}</p>
<table>${detailList.map((line) => row(line.skuName, `× ${(line as { qty?: number }).qty}`, line.payamount)).join('')}${row('合计', '', payamount)}</table></html>`
}
