import { service } from '../../service'

/** Current offers for wholesale customers; 0 is for all of them. */
const activities = [
  { id: 61, activityCode: 'PF61', activityName: '冬季大衣满百件 95 折', contactId: 0, priceMode: 11 },
  { id: 62, activityCode: 'PF62', activityName: '晨光老客户专享', contactId: 501, priceMode: 11 },
  { id: 63, activityCode: 'PF63', activityName: '零售价客户换季活动', contactId: 0, priceMode: 12 },
]

export default service(['WholesaleApp'], {
  GetAll: ({ input }) => ({
    items: activities.filter(
      ({ contactId, priceMode }) =>
        priceMode === Number(input.priceMode) &&
        (!contactId || (input.contactIds ?? []).map(Number).includes(contactId)),
    ),
  }),
})
