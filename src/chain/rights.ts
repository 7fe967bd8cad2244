import { useRights, type Text } from '@/api'
import { toast } from '@/platform'
import { useRecordTexts } from '@/records'
import type { ChainDocument } from './gateway'

/** The user's rights to the chain's documents, and the messages when one is missing. */
const refusals = {
  Create: ['noRightCreate', '无新增权限'],
  Update: ['noRightUpdate', '无更新权限'],
  Delete: ['noRightDelete', '无删除权限'],
  Send: ['noRightSend', '无送审权限'],
  AntiSend: ['noRightAntiSend', '无反送审权限'],
  Audit: ['noRightAudit', '无审核权限'],
  AntiAudit: ['noRightAntiAudit', '无反审核权限'],
  Retrieval: ['noRightRetrieval', '无取回权限'],
  Cancel: ['noRightCancel', '无作废权限'],
  Stop: ['noRightStop', '无终止权限'],
  JoinQuery: ['noRightJoinQuery', '无联查权限'],
} satisfies Record<string, Text>
export type ChainRight = keyof typeof refusals

export function useChainRights(document: ChainDocument) {
  const { can } = useRights(document)
  const t = useRecordTexts()
  /** The message for a missing right. */
  const lacks = (right: ChainRight) => (can(right) ? undefined : t(...(refusals[right] as Text)))
  return {
    can: (right: ChainRight) => can(right),
    lacks,
    /** Whether the user has the right. If not, shows the message. */
    may(right: ChainRight) {
      const refusal = lacks(right)
      if (refusal) toast(refusal)
      return !refusal
    },
  }
}
