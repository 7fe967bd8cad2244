/** The first counter of each shop has a menu beside its goods: drinks, and what makes a present, in its own order. */
const classes = [{ id: 1, className: '饮品', productIds: [1031, 1030, 1032] }, { id: 2, className: '送礼', productIds: [1026, 1018, 1021, 1023] }]

export const counterFood = (counterId: number) =>
  counterId % 10 === 1
    ? { id: 71, productRangRule: 2, productClassList: [], posProductClassList: classes.map(({ id, className }) => ({ id, className })), businessStatus: 1, startTime: '08:00', endTime: '22:00' }
    : null

export const menuClass = (id: number) => classes.find((one) => one.id === id)?.productIds ?? []
