import { ref, shallowRef } from 'vue'
import { showError, useRights, useTexts } from '@/api'
import { dialogs, toast, withLoading } from '@/platform'
import { useScope } from '@/store'
import { askSettings } from './ask'
import { valuesOfOu, type ParaSetting } from './assumed'
import type { ParamItem } from './form/items'
import { bodyOf, saveAll, saveParameter } from './form/save'
import { useParamForm } from './form/useParamForm'

/** One setting of the organisation itself. */
export function useOuParams() {
  const t = useTexts('HomePageAPP')
  const { can } = useRights('quickSettings')
  // Settings that hold for all shops can't be changed by one of them.
  const { isStore, isCustomer } = useScope()
  const show = ref(false)
  const setting = shallowRef<ParaSetting & { ouId: number }>()
  const form = useParamForm(show, () => setting.value!)

  async function queryOuParam() {
    const { id, ouId } = setting.value!
    const [storedValues, items] = await Promise.all([
      valuesOfOu(ouId, id),
      askSettings<ParamItem[] | null>('dtl/query', { id }),
    ])
    // Another one may have been opened meanwhile.
    if (setting.value?.id === id && setting.value.ouId === ouId)
      await form.open(items ?? [], storedValues, { names: storedValues })
  }

  async function showModal(ouId: number, paraSetting: ParaSetting) {
    setting.value = { ...paraSetting, ouId }
    void form.open([], undefined)
    show.value = true
    await withLoading('加载中', queryOuParam).catch((error) => showError(error, t('requestFailed', '接口请求失败')))
  }
  void form.resume((lastSetting) => showModal(lastSetting.ouId, lastSetting))

  return {
    form,
    show,
    setting,
    mayEdit: () => !isStore && !isCustomer && can('Update'),
    showModal,
    async confirmModal() {
      await form.settled()
      if (!form.validate()) return
      if (!form.unsavedChanges().length) return toast(t('nothingChanged', '没有修改'))
      const { id, ouId } = setting.value!
      const storedValues = await withLoading(t('loading', '加载中'), () => valuesOfOu(ouId, id)).catch(showError)
      const changes = storedValues && (await form.over(storedValues))
      if (!changes) return
      const saves = changes.flatMap(({ item, values }) =>
        values.map((value) => ({
          name: form.nameOf(item),
          run: () => saveParameter(item.url, item.access, item.method, bodyOf(item, value, { ouId })),
        })),
      )
      const failures = await withLoading(t('Saving', '保存中'), () => saveAll(saves))
      if (failures.length)
        return void dialogs.alert({
          title: t('someNotSaved', '{0} 项没有保存', failures.length),
          content: failures.join('\n'),
        })
      show.value = false
      toast(t('SaveSuccess', '保存成功'))
    },
  }
}
