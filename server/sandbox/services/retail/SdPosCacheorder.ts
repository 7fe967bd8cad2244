import { service } from '../../service'

/** Orders on hold. Nobody can put one there yet. */
export default service({ QuestCacheOrderCount: () => 0, QueryPendingInvInfo: () => [] })
