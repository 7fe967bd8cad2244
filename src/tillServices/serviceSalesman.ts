import type { Employee } from '@/pos/sale'
import { ofUser } from '@/store'

/** Who sells what stands beside the sale. It begins as the sale's own salesperson, who keeps the sale whatever is chosen here. */
export const serviceSalesman = ofUser<Employee | null>(() => null)
