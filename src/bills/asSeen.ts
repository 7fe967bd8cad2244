import { showError } from '@/api'
import { dialogs, withLoading } from '@/platform'
import type { Bill, BillHeader } from './kind'
import { reloadChanged } from './reloadChanged'

/** Whether somebody has changed a saved bill since it was loaded. */
export const isOvertaken = async <H extends BillHeader>({
  id,
  kind,
  header,
}: Pick<Bill<H>, 'id' | 'kind' | 'header'>) => !!id && (await kind.fetchHeader(id)).modifiedTime !== header.modifiedTime

/**
 * Whether a bill is still as its user sees it, before he passes, deletes or fills it as a whole. What a colleague has made of
 * it is shown, and nothing is done to it unread.
 */
export async function isAsSeen<H extends BillHeader>(bill: Bill<H>) {
  const { t } = bill
  try {
    if (!(await withLoading(t('loading', '加载中'), () => isOvertaken(bill)))) return true
  } catch (error) {
    showError(error)
    // A colleague may have deleted it.
    await reloadChanged(bill)
    return false
  }
  if (await bill.loadData()) {
    const who = String(bill.header.modifiedBy || t('colleague', '同事'))
    await dialogs.alert({
      title: t('Tips', '提示'),
      content: t('changedUnseen', '{0} 刚刚修改了这张单据，现在显示的是最新内容。请核对后再操作。', who),
    })
  }
  return false
}
