import { shallowRef } from 'vue'
import type { Member } from '@/members'

/** Whom a service beside the sale is for. The sale keeps its own member. */
export const otherMemberDetail = shallowRef<Member | null>(null)
