/** What is sold beside the sale, such as top-ups, gift cards and vouchers: its customer, its money and what is done for it. */
export { serviceCalls } from './addresses'
export { createService, type Service } from './createService'
export type { ServiceWork } from './useServicePayment'
export { otherMemberDetail } from './otherMember'
export { serviceKinds } from './servicePurse'
export { serviceSalesman } from './serviceSalesman'
export { tillOfOtherService, unfinishedService } from './unfinishedService'
