import { service } from '../../service'

/** The lists whose new records get a generated code. */
const withRule = ['repository', 'staff', 'APP-StoreData', 'APP-StaffData']

export default service(['APP-BasicData', 'APP-StoreTerminal'], {
  IsExistsBasCode: ({ input }) => withRule.includes(String(input.url)),
})
