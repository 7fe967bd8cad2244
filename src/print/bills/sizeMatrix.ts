import { FLOAT_CALC } from '@/common'
import type { PrintColumn, PrintRow } from '../template/columns'

/** The fields of a line that the matrix reads, beside its quantity. */
export interface SizedLine extends PrintRow {
  productCode: string
  productName?: string
  size?: string
  basSpecgroupId_SpecgroupName?: string
}

const groupField = 'basSpecgroupId_SpecgroupName'
const groupOf = (line: SizedLine) => line[groupField] || ''
const sizeOf = (line: SizedLine) => line.size || ''
const bySize = (one: string, other: string) => {
  const [a, b] = [one.toLowerCase(), other.toLowerCase()]
  return a < b ? -1 : Number(a > b)
}

/** Lines by product, in the order in which the products appear. */
export function byProduct<T extends SizedLine>(lines: T[]): T[][] {
  const products = new Map<string, T[]>()
  for (const line of lines) products.set(line.productCode, [...(products.get(line.productCode) ?? []), line])
  return [...products.values()]
}

export const sum = (lines: SizedLine[], field: string) =>
  lines.reduce((total, line) => FLOAT_CALC.add(total, line[field] as number), 0)

/** Quantities by size. */
export function sizesOf(lines: SizedLine[], qtyField: string): Record<string, number> {
  const sizes = [...new Set(lines.map(sizeOf))]
  return Object.fromEntries(
    sizes.map((size) => [
      size,
      sum(
        lines.filter((line) => sizeOf(line) === size),
        qtyField,
      ),
    ]),
  )
}

/** A row for each product and a column for each size; every group of sizes has its own line of headings. */
export function sizeMatrix(lines: SizedLine[], qtyField: string) {
  const groups = new Map<string, string[]>()
  for (const line of lines) {
    const sizes = groups.get(groupOf(line)) ?? []
    groups.set(groupOf(line), sizes.includes(sizeOf(line)) ? sizes : [...sizes, sizeOf(line)].sort(bySize))
  }
  const width = Math.max(0, ...[...groups.values()].map((sizes) => sizes.length))

  const headings = [...groups].map(([group, sizes]): PrintColumn[] => [
    { label: group, prop: groupField },
    ...Array.from({ length: width }, (_, at) => ({ label: sizes[at] ?? '', prop: `size${at}`, hasTotal: true })),
  ])
  const rowspan = Math.max(1, groups.size)
  const firstHeading: PrintColumn[] = [
    { label: '序号', prop: 'seq', isTotalText: true, rowspan },
    { label: '货号', prop: 'productCode', rowspan },
    { label: '名称', prop: 'productName', rowspan },
    ...(headings[0] ?? []),
    { label: '总计', prop: 'qty', hasTotal: true, rowspan },
  ]

  const rows = byProduct(lines).map((productLines, at): PrintRow => {
    const [{ productCode, productName }] = productLines
    const sizeMap = sizesOf(productLines, qtyField)
    const sizeFields = groups.get(groupOf(productLines[0]))!.map((size, place) => [`size${place}`, sizeMap[size]])
    return {
      seq: at + 1,
      productCode,
      productName,
      qty: sum(productLines, qtyField),
      [groupField]: groupOf(productLines[0]),
      sizeMap,
      ...Object.fromEntries(sizeFields),
    }
  })
  return { sizeMatrixData: rows, sizeMatrixDataColumn: [firstHeading, ...headings.slice(1)] }
}
