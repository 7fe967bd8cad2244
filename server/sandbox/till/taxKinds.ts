import type { Sku } from '../world/goods'

const kind = (id: number, taxkindName: string, taxRate: number) => ({
  id,
  taxkindCode: `VAT${taxRate}`,
  taxkindName,
  taxType: 1,
  taxRate,
  status: 1,
})
/** For goods, and for services. */
export const taxKinds = [kind(1, '增值税 13%', 13), kind(2, '增值税 6%', 6)]

export const taxOf = ({ serviceProductEnabled }: Pick<Sku, 'serviceProductEnabled'>) =>
  taxKinds[serviceProductEnabled ? 1 : 0]
