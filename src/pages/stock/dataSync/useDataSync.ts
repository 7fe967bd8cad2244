import { computed, reactive, ref, watch } from 'vue'
import { reasonOf, showError, useTexts, type Text } from '@/api'
import { momentText } from '@/common'
import { openSqlite } from '@/localdb'
import { dialogs, events, toast, usePage, withLoading } from '@/platform'
import { usePicks } from '@/select'
import { kept, state } from '@/store'
import { clearDownloads, downloadResources, lastDownloads, TASK_STATUS, type Kind, type SyncScope } from '@/sync'

type Mode = SyncScope['stocktakingDtlType']

/** Whose lines are kept for stocktaking orders that are already on the device. */
const modes: { id: number; value: Mode; title: Text; note: Text }[] = [
  {
    id: 1,
    value: 'app',
    title: ['keepOwnLines', '以本机明细为准'],
    note: ['keepOwnLinesNote', '本机已有的明细不变，只补充缺少的明细'],
  },
  {
    id: 2,
    value: 'pc',
    title: ['takeOfficeLines', '以后台明细为准'],
    note: ['takeOfficeLinesNote', '更新为后台的明细；有未提交盘点数据的盘点单保留本机明细'],
  },
]

export function useDataSync() {
  const t = useTexts('HomePageAPP')
  const { onShow } = usePage()
  const cache = state.downLoadTaskCache
  const isStoreUser = Number(kept.platformType.get()) === 2
  const shop = isStoreUser ? kept.CurrentShop.get() : undefined
  const stock = reactive({ id: shop?.stockId ?? 0, name: shop?.stockName ?? '' })

  const dates = ref<Partial<Record<Kind, string>>>({})
  const downLoadList = ref<Kind[]>([])
  const problem = ref('')
  const isRunning = computed(() => cache.status === TASK_STATUS.RUNNING)
  const rows = computed(() =>
    downloadResources.map(({ value, name, lang }) => {
      const { currentCount = 0, totalCount = null } = (isRunning.value && cache.progressData[value]) || {}
      return {
        value,
        name: t(lang, name),
        date: dates.value[value] ? momentText(dates.value[value]) : '',
        currentCount,
        totalCount,
      }
    }),
  )

  async function setTeimRange() {
    try {
      await openSqlite()
      const dateOf = await lastDownloads(stock.id)
      dates.value = Object.fromEntries(downloadResources.map(({ value }) => [value, dateOf(value)]))
      problem.value = ''
    } catch (error) {
      problem.value = reasonOf(error)
    }
  }
  // A download that was paused or given up may still have finished some kinds of data.
  watch(isRunning, (now) => now || setTeimRange())
  const { pick } = usePicks({
    stock([chosen]) {
      Object.assign(stock, { id: chosen.id, name: chosen.stockName })
      // These dates belong to the last warehouse. With them, older records of the new one would never be downloaded.
      dates.value = {}
    },
  })
  onShow(setTeimRange)

  function goSelect() {
    const params = {
      RouteName: 'stocktakingOrder',
      Status: 1,
      OuIdList: [],
      containOoss: 0,
      wmsEnabled: false,
      isThirdPartyLogistics: false,
    }
    void pick({ key: 'stock', control: 'stock', title: t('order006', '选仓库'), params, contactControl: true })
  }

  const syncModes = computed(() =>
    modes.map(({ title, note, ...one }) => ({ ...one, name: t(...title), note: t(...note) })),
  )
  const mode = ref<Mode>('app')
  const isAskingMode = ref(false)

  function doSync() {
    const kinds = downloadResources.filter(({ value }) => downLoadList.value.includes(value))
    events.emit(
      'syncData',
      kinds.map((kind) => ({ ...kind, date: dates.value[kind.value] ?? '' })),
      {
        stockId: stock.id,
        shopId: shop?.id ?? 0,
        stocktakingDtlType: mode.value,
      },
    )
  }

  function downLoadConfirm() {
    if (isRunning.value) return toast(t('dataSyncTips4', '当前正在同步中, 请勿重复操作'))
    if (!downLoadList.value.length) return toast(t('dataSyncTips5', '请选择需要同步的资料'))
    if (downLoadList.value.includes('stocktaking')) isAskingMode.value = true
    else doSync()
  }

  async function onConfirmSyncMode(id: number) {
    const syncMode = syncModes.value.find((item) => item.id === id)!
    const formerMode = mode.value
    mode.value = syncMode.value
    isAskingMode.value = false
    const question = { title: syncMode.name, content: t('sureSync', '{0}。确定下载？', syncMode.note) }
    if (await dialogs.confirm(question)) doSync()
    else mode.value = formerMode
  }

  async function clearHistory() {
    if (isRunning.value) return toast(t('dataSyncTips1', '当前正在同步中, 请等待同步完成'))
    const kinds = downLoadList.value
    if (!kinds.length) return toast(t('dataSyncTips2', '请选择需要清除的历史数据'))
    const question = {
      title: t('clearCounts', '清除盘点单'),
      content: t('countsGetLost', '本机盘点的明细将一并删除，未提交的盘点数据无法恢复。确定清除？'),
    }
    if (kinds.includes('stocktaking') && !(await dialogs.confirm(question))) return
    try {
      await withLoading(t('clearing', '清除中'), () => clearDownloads(kinds))
      for (const kind of kinds) delete dates.value[kind]
      downLoadList.value = []
      toast(t('ClearSuccess', '清除成功'))
    } catch (error) {
      showError(error)
    }
  }

  return {
    t,
    cache,
    rows,
    stock,
    isStoreUser,
    goSelect,
    downLoadList,
    problem,
    isRunning,
    downLoadConfirm,
    clearHistory,
    syncModes,
    isAskingMode,
    onConfirmSyncMode,
    /** Whether a paused or interrupted download has left tasks to continue. */
    unfinished: computed(() => !isRunning.value && Object.keys(cache.tasks).length > 0),
    chosenMode: computed(() => modes.find(({ value }) => value === mode.value)!.id),
  }
}
