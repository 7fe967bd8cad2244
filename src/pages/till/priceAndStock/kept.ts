import { stored } from '@/platform'

/** The design that this device's price labels have, beside the printer chosen for them. */
export const printSETtemplate = stored<{ id: number; templateName: string }>('printSETtemplate', {
  in: 'local',
  until: 'removed',
})
