import { patch } from '@/common'
import { state } from '@/store'
import { sale } from './state'
import { order, salesman, type Employee } from './sale'

/** Sets the kind of sale. Whatever a screen may change of a sale beside its cart, customer and money is in this file. */
export function sellAs(type: number, name: string) {
  patch(sale, {
    currentSalesType: type,
    currentSalesTypeName: name,
    takesGoodsInstead: false,
  })
}

/**
 * Sets the salesperson from now on; without an employee, there is none until one is chosen. An order that was on hold
 * keeps its salesperson, and the new one begins with the next order.
 */
export function setSalesman(employee?: Employee) {
  if (sale.sdPosCacheorder && state.salesman) sale.salesmanBefore = employee ?? 'nobody'
  else state.salesman = employee ?? null
}

/** Sets who sells for the rest of this order. */
export function setOrderSalesman(employee: Employee | null) {
  if (employee?.id !== salesman()?.id) sale.salesmanBefore ??= salesman() ?? 'nobody'
  state.salesman = employee
}

/** After a sale in which a colleague was the salesperson, the salesperson from before it is set again. */
export function restoreSalesman() {
  const { salesmanBefore } = sale
  if (salesmanBefore) state.salesman = salesmanBefore === 'nobody' ? null : salesmanBefore
  sale.salesmanBefore = null
}

/** The number on the small ticket, and the order's tags. */
export const noteOnOrder = (fields: { smallTicketNo?: string; tagList?: { tagId: number; tagName: string }[] }) =>
  void patch(order(), fields)

/** The code under which the goods are called out. */
export const setFoodCode = (code: string) => void (sale.storemainPageGetfoodCode = code)
