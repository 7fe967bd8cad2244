import type { OpenQuestion } from '@/pos/counter'
import { freeLostReservations } from '@/pos/members'
import { sendOfficeNotes, sendWriteOffs } from '@/pos/orders'
import { lookAfterPayments } from '@/pos/settlement'
import { lookForHandovers } from '@/pos/shift'
import { lookForReversals } from '@/tillServices'

/** The questions that stay open when an answer gets lost, and how the till finds out by itself. */
export const openQuestions: OpenQuestion[] = [
  // Has the buyer paid? Has the wallet given the money back? The customer may stand there and wait.
  { ask: lookAfterPayments, pause: 15_000 },
  // Is everything free again that was held on a card, an account, points or coupons for a sale that went on without it?
  { ask: freeLostReservations },
  // Do the member systems know which coupons were used?
  { ask: sendWriteOffs },
  // Does the office know of credit that wasn't taken, and of refunds that failed?
  { ask: sendOfficeNotes },
  // Was a top-up taken back, so that its customer gets money?
  { ask: lookForReversals },
  // Has somebody handed over what was taken on an earlier day?
  { ask: lookForHandovers },
]
