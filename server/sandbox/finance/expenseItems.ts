/** The expenses that shops enter themselves. The first are those that the retailer has chosen for its own shops. */
export const expenseItems = [
  ['仓库租金', '租赁费用'],
  ['电费', '物业费用'],
  ['快递费', '运营费用'],
  ['清洁费', '物业费用'],
  ['办公用品', '运营费用'],
  ['停车费', '运营费用'],
].map(([itemName, className], index) => ({
  id: 701 + index,
  itemName,
  itemCode: `FY${701 + index}`,
  className,
  status: 1,
}))
export const chosenExpenseItems = expenseItems.slice(0, 4)
export const itemOf = (id: unknown) => expenseItems.find((item) => item.id === Number(id))
