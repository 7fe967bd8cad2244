import { shallowRef } from 'vue'
import type { Employee } from '@/pos/sale'

/** Who sells what stands beside the sale. It begins as the sale's own salesperson, who keeps the sale whatever is chosen here. */
export const serviceSalesman = shallowRef<Employee | null>(null)
