import { call } from '@/api'
import { changeCart } from '../cart/cart'
import { DigitalTypeParameters, organisationNumber } from '../counter/parameters'
import { till, type CartLine } from '../sale/sale'

interface SizeRow {
  colorId: number
  color?: string
  sizeName?: string
  qty: number
}

/** "红（S/2，M/1）、蓝（空/1）": the other sizes in stock, by colour. */
export function sizesText(rows: SizeRow[]) {
  const colours = new Map<string, string[]>()
  for (const { color, sizeName, qty } of rows) {
    if (!color) continue
    const sizes = colours.get(color) ?? colours.set(color, []).get(color)!
    if (qty > 0) sizes.push(`${sizeName || '空'}/${qty}`)
  }
  return [...colours]
    .filter(([, sizes]) => sizes.length)
    .map(([color, sizes]) => `${color}（${sizes.join('，')}）`)
    .join('、')
}

/**
 * With SD0127 a line shows which other colours and sizes are in stock. They are loaded after the line was added, and may be
 * missing.
 */
export async function getQuerySkuByProductCodeForRetail({ productCode }: CartLine) {
  if (DigitalTypeParameters('SD0127') !== 1) return
  const { ouId, stockId } = till()
  const found = await call.post<{ dtl?: SizeRow[] } | null>(
    'inventoryPort',
    'InvMoveInoutManagement/QuerySkuByProductCodeForRetail',
    { ouId, stockId, productCode, soureType: organisationNumber('SD0201') },
    { quiet: true },
  )
  const isshowotherInvQty = sizesText(found?.dtl ?? [])
  if (isshowotherInvQty)
    changeCart((lines) =>
      lines.map((line): CartLine =>
        line.productCode === productCode && !line.packageId ? { ...line, isshowotherInvQty } : line,
      ),
    )
}
