import { code128, ean13, type Modules } from './linear'
import { qrCode } from './qr'

const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

/** A drawing that fills its place; codes with bars are stretched, squares keep their shape. */
const drawing = (width: number, height: number, path: string, fit: 'none' | 'xMinYMin') =>
  `<svg viewBox="0 0 ${width} ${height}" preserveAspectRatio="${fit}" shape-rendering="crispEdges"><path d="${path}"/></svg>`

function bars(modules: Modules) {
  const path = [...modules.matchAll(/1+/g)].map(({ 0: run, index }) => `M${index} 0h${run.length}v1h-${run.length}z`)
  return drawing(modules.length, 1, path.join(''), 'none')
}

function squares(rows: boolean[][]) {
  const path = rows.flatMap((row, y) => row.map((dark, x) => (dark ? `M${x} ${y}h1v1h-1z` : '')))
  return drawing(rows.length, rows.length, path.join(''), 'xMinYMin')
}

/** Draws a code of the named kind ("128A", "EAN13", "QRCode" …), with its text below the bars. */
export function drawCode(kind: string, value: string): string {
  if (/^qr/i.test(kind)) {
    const rows = qrCode(value)
    return rows ? squares(rows) : `<b>内容过长：${escaped(value.slice(0, 20))}…</b>`
  }
  const ean = /^ean-?13$/i.test(kind) ? ean13(value) : undefined
  const modules = ean?.modules ?? (/^(ean-?)?128|^code-?128/i.test(kind) ? code128(value) : undefined)
  if (!modules) return value && `<b>不能用 ${escaped(kind)} 表示：${escaped(value)}</b>`
  return `${bars(modules)}<span>${escaped(ean?.digits ?? value)}</span>`
}
