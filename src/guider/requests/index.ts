/**
 * Requests to the guide service that still have to be agreed on: coupons, activities, commissions, points and bookings. All of
 * them are in `assumed.ts`.
 */
export {
  activityCount,
  applyWithdrawal,
  cardEffects,
  cardUses,
  couponCount,
  freeTimes,
  guideActivities,
  guideCoupons,
  guidePoints,
  guideRateForm,
  incomeCourse,
  taskMembers,
  teamIncome,
  type CardEffect,
  type CardUse,
  type FreeTime,
  type GuideActivity,
  type GuideCoupon,
  type IncomePoint,
  type LoggedRecipient,
  type MallGoods,
  type PointChange,
  type Recipient,
  type SegmentRow,
  type TaskMember,
  type TeamIncome,
} from './assumed'
