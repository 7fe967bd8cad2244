import type { Member } from '@/members'
import { perUser } from '@/store'

/** The member whom a service beside the sale is for. The sale keeps its own member. */
export const otherMemberDetail = perUser<Member | null>(() => null)
