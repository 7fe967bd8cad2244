import type { Employee } from '@/pos/sale'
import { ofUser } from '@/store'

/** The salesperson of services beside the sale. It begins as the sale's own, who keeps the sale whatever is chosen here. */
export const serviceSalesman = ofUser<Employee | null>(() => null)
