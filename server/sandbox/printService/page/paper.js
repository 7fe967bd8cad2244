import { clean } from './clean.js'
import { splitTable } from './table.js'

const millimetre = 96 / 25.4
/** No printer reaches the paper's very edge. */
const margin = 5 * millimetre

function put(page, item, top) {
  const element = page.appendChild(document.createElement('div'))
  element.className = `item ${item.kind}`
  element.style.cssText = `${item.css};top:${top}px;left:${item.left}px;width:${item.width}px;height:${item.height}px`
  element.innerHTML = clean(item.html)
  return element
}

/** Items that begin at the same height stay together when a page ends. */
function rowsOf(items) {
  const rows = new Map()
  for (const item of items) rows.set(item.top, [...(rows.get(item.top) ?? []), item])
  return [...rows.values()].sort(([one], [other]) => one.top - other.top)
}

/** Lays out the items that share their first page; gives its pages. */
function layOut(items, paper, addPage) {
  const height = paper.height * millimetre
  const onEveryPage = items.filter(({ itemType }) => itemType)
  const upper = onEveryPage.filter(({ top }) => top < height / 2).map((item) => item.top + item.height)
  const lower = onEveryPage.filter(({ top }) => top >= height / 2).map(({ top }) => top)
  const [begin, end] = [Math.max(margin, ...upper), Math.min(height - margin, ...lower)]
  const pages = []
  const pageAt = (index) => {
    while (pages.length <= index) pages.push(addPage())
    return pages[index]
  }
  /** Where each item has ended, so that others can follow it. */
  const ends = new Map()
  const ended = (item, at) => [item.name, String(item.number)].forEach((key) => key && ends.set(key, at))

  const table = (item, page, top) => {
    const bottom = Math.min(end, item.height > 40 ? top + item.height : end)
    const next = Math.max(begin, top + item.offset2Top)
    ended(item, splitTable({ put, item, pageAt, page, top, next, bottom }))
  }
  const place = (item, page, top) => {
    if (item.kind === 'table') return table(item, page, top)
    put(pageAt(page), item, top)
    ended(item, { page, bottom: top + item.height })
  }

  let shift = 0
  for (const row of rowsOf(items.filter(({ itemType, linkedItem }) => !itemType && !linkedItem))) {
    const tallest = Math.max(...row.map((item) => (item.kind === 'table' ? 40 : item.height)))
    const within = (row[0].top + shift) % height
    if (within + tallest > end && tallest < end - begin) shift += height - within + begin
    const at = row[0].top + shift
    for (const item of row) place(item, Math.floor(at / height), at % height)
  }
  for (const item of items.filter(({ itemType, linkedItem }) => !itemType && linkedItem)) {
    const before = ends.get(item.linkedItem) ?? { page: 0, bottom: 0 }
    const fits = before.bottom + item.top + item.height <= end
    place(item, before.page + (fits ? 0 : 1), fits ? before.bottom + item.top : begin)
  }
  for (const page of pages) for (const item of onEveryPage) put(page, item, item.top).dataset.type = item.itemType
}

/** Draws a job's pages at their true size and says how many there are. */
export function draw({ paper, items }, place) {
  place.replaceChildren()
  const addPage = () => {
    const page = place.appendChild(document.createElement('section'))
    page.className = 'page'
    page.style.cssText = `width:${paper.width}mm;height:${paper.height}mm`
    return page
  }
  const numbered = items.map((item, at) => ({ ...item, number: at + 1 }))
  for (const group of new Set(items.map((item) => item.group)))
    layOut(
      numbered.filter((item) => item.group === group),
      paper,
      addPage,
    )

  const pages = [...place.children]
  pages.forEach((page, at) => {
    for (const item of page.querySelectorAll('[data-type="2"], [data-type="3"]')) {
      const number = item.dataset.type === '2' ? at + 1 : pages.length
      item.textContent = /[#&]/.test(item.textContent)
        ? item.textContent.replace('#', at + 1).replace('&', pages.length)
        : number
    }
    for (const table of page.querySelectorAll('.table')) {
      for (const mark of table.shadowRoot.querySelectorAll('[tdata="PageNO"]')) mark.textContent = at + 1
      for (const mark of table.shadowRoot.querySelectorAll('[tdata="PageCount"]')) mark.textContent = pages.length
    }
  })
  return pages.length
}
