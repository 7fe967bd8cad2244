import type { Employee } from '@/pos/sale'
import { perUser } from '@/store'

/**
 * The salesperson of services beside the sale. It begins with the sale's salesperson, who stays on the sale whatever is
 * chosen here.
 */
export const serviceSalesman = perUser<Employee | null>(() => null)
