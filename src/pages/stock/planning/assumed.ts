/**
 * The field in which `ReplenishOrder/GetByApp` is assumed to name the size and colour of its lines. Otherwise two sizes of a shirt look the
 * same, and the wrong one is changed.
 */
export const replenishSpec = 'spec'
