import { stored } from '@/platform'

/** The design that this device's price labels have, beside the printer chosen for them. Another chain has its own designs. */
export const printSETtemplate = stored<{ id: number; templateName: string }>('printSETtemplate', {
  in: 'large',
  until: 'removed',
})
