import { service } from '../../service'

/** Where a rule makes the codes: warehouses and staff have one, by the lists from which their records open. */
const withRule = ['repository', 'staff', 'APP-StoreData', 'APP-StaffData']

export default service(['APP-BasicData', 'APP-StoreTerminal'], {
  IsExistsBasCode: ({ input }) => withRule.includes(String(input.url)),
})
