import { clean } from './clean.js'

/** Fills the open totals: each is the sum of its column. */
function addUp(table) {
  const rows = [...table.tBodies[0].rows]
  const last = rows.pop()
  for (const cell of last?.cells ?? []) {
    if (cell.textContent !== '#####') continue
    const texts = rows
      .map((row) => row.cells[cell.cellIndex]?.textContent ?? '')
      .filter((text) => text && !Number.isNaN(Number(text)))
    const decimals = Math.max(0, ...texts.map((text) => text.split('.')[1]?.length ?? 0))
    cell.textContent = texts.length ? texts.reduce((sum, text) => sum + Number(text), 0).toFixed(decimals) : ''
  }
}

/** Each table has a root of its own: its styles are for it alone. */
function attach(element, markup) {
  const root = element.attachShadow({ mode: 'open' })
  root.innerHTML = `<style>h3:empty{display:none}table{font-family:SimSun,"Noto Serif CJK SC",serif}</style>${clean(markup)}`
  return root
}

/** Columns are as wide on every page as they are on the first. */
function fixColumns(table) {
  const widths = []
  for (const row of [...table.rows].reverse()) {
    if (row.cells.length > widths.length && [...row.cells].every(({ colSpan }) => colSpan === 1)) {
      widths.splice(0, widths.length, ...[...row.cells].map((cell) => cell.getBoundingClientRect().width))
    }
  }
  const columns = document.createElement('colgroup')
  columns.innerHTML = widths.map((width) => `<col style="width:${width}px">`).join('')
  table.prepend(columns)
  table.style.cssText = `table-layout:fixed;width:${table.getBoundingClientRect().width}px`
}

/** Draws a table over as many pages as it needs, with its heading on each. Gives where it ends. */
export function splitTable({ put, item, pageAt, page, top, next, bottom }) {
  const box = { ...item, html: '', height: 0 }
  const root = attach(put(pageAt(page), box, top), item.html)
  const table = root.querySelector('table')
  addUp(table)
  fixColumns(table)
  const [head, body] = [table.tHead, table.tBodies[0]]
  const styles = [...root.querySelectorAll('style')].map((style) => style.outerHTML).join('')
  const heights = [...body.rows].map((row) => row.getBoundingClientRect().height)
  const headHeight = table.getBoundingClientRect().height - heights.reduce((sum, height) => sum + height, 0)

  // The rows of the first page stay where they are; the others move into a copy of the table.
  let into = body
  let inPart = 0
  let at = top + headHeight
  ;[...body.rows].forEach((row, index) => {
    if (inPart && at + heights[index] > bottom) {
      page++
      into = document.createElement('tbody')
      const copy = table.cloneNode(false)
      copy.append(table.querySelector('colgroup').cloneNode(true), head.cloneNode(true), into)
      attach(put(pageAt(page), box, next), styles).append(copy)
      at = next + headHeight
      inPart = 0
    }
    if (into !== body) into.append(row)
    at += heights[index]
    inPart++
  })
  return { page, bottom: at }
}
