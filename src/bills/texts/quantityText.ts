import { SET_DECIMAL_PLACES, thousandFilter } from '@/common'

/** A quantity with at least this number of decimals. */
export const quantityText = (qty: number, decimals?: number) =>
  String(thousandFilter(SET_DECIMAL_PLACES(qty, decimals, '1', { onlyAddZero: true }) ?? 0))
