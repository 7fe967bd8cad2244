import { service } from '../../service'

/** The companies to which shops pay for goods (1) and for the service (2). */
export default service(['APPFinance'], {
  GetAll: ({ input }) => ({
    items: [{ companyName: Number(input.accountType) === 1 ? '示范供应链有限公司' : '示范商业服务有限公司' }],
    totalCount: 1,
  }),
})
