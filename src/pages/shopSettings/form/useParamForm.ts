import { reactive, toRaw, type Ref } from 'vue'
import { useTexts } from '@/api'
import { goOnFrom, isSame, resolve, useTyped } from '@/changes'
import { DEEP_CLONE } from '@/common'
import { toast } from '@/platform'
import { parseScript, runProgram } from './interpreter'
import {
  asItems,
  chosenIn,
  faultOf,
  valuesFor,
  type Chosen,
  type ParamItem,
  type Payload,
  type Rule,
  type StoredValue,
} from './items'

type Event = NonNullable<Payload['listener']>[number]['event']

/**
 * A form that is built from a setting's parameters, whose scripts may fill, change and hide the fields below a choice. `whose`
 * identifies the shop or organisation for which the form is open.
 */
export function useParamForm<W>(isOpen: Ref<boolean>, whose: () => W) {
  const t = useTexts('HomePageAPP')
  const state = reactive({
    param: [] as ParamItem[],
    /** By widget: what is shown, and what is stored. */
    form: {} as Record<string, unknown>,
    realForm: {} as Record<string, unknown>,
    rules: {} as Record<string, Rule[]>,
    faults: {} as Record<string, string | undefined>,
    /** The server's names for the parameters. */
    names: {} as Record<number, string | undefined>,
    /** Data that scripts may read. */
    modalItem: {} as object,
    routeData: {} as object,
  })
  const nameOf = ({ paraId, parameter, payload }: ParamItem) =>
    state.names[paraId] ?? String(parameter.paraName ?? payload.widgetName)
  /** What was chosen when the form was opened. */
  let shown: Chosen = {}
  /** What was chosen at the last save: without an answer some of it may have been saved. */
  let tried: Chosen | undefined
  const chosen = () => chosenIn(state.param, state.form)
  function begun(items: ParamItem[], stored?: StoredValue[]) {
    const param = asItems(items, stored)
    const read = (field: 'showValue' | 'paraValue') =>
      Object.fromEntries(
        param.map(({ paraId, payload }) => [
          payload.widgetName,
          stored?.find((value) => value.paraId === paraId)?.[field] ?? '',
        ]),
      )
    return { param, form: read('showValue'), realForm: read('paraValue') }
  }

  /** Runs scripts one after the other, each on a copy, so that a failing one changes nothing. */
  let running: Promise<void> = Promise.resolve()
  let opening = 0
  async function runOne(item: ParamItem, content: string, names: object) {
    const asked = opening
    try {
      const program = await parseScript(content)
      // Another shop may be open by now.
      if (asked !== opening) return
      const { form, realForm, param, rules } = DEEP_CLONE(toRaw(state)) as typeof state
      const fixed = { modalItem: DEEP_CLONE(state.modalItem), routeData: DEEP_CLONE(state.routeData) }
      // Changes that a script makes in its own item belong to the form.
      const own = param.find(({ paraId }) => paraId === item.paraId)
      runProgram(
        program,
        { that: { form, realForm, param, rules, ...fixed }, item: own, ...names },
        new Set(Object.values(fixed)),
      )
      Object.assign(state, { form, realForm, param, rules })
    } catch (error) {
      console.error('parameter script:', (error as Error).message)
      toast(t('scriptFailed', '“{0}”的联动没有执行，请自行检查相关内容', nameOf(item)))
    }
  }
  function emit(event: Event, items: ParamItem[], names: (entry: object) => object) {
    for (const item of items) {
      for (const entry of item.payload.listener ?? []) {
        if (entry.event === event) running = running.then(() => runOne(item, entry.content, names({ ...entry })))
      }
    }
    return running
  }
  const named = (name: string) => state.param.filter(({ payload }) => payload.widgetName === name)

  function evalChange(name: string, type: 'onChange' | 'onBlur') {
    return emit(type === 'onChange' ? 'statechange' : 'stopedit', named(name), (entry) => ({
      item: entry,
      name,
      widget: name,
      type,
    }))
  }

  function setFormRules({ payload: { widgetName, rules, invisible } }: ParamItem) {
    if (rules && invisible) state.rules[widgetName] = rules
  }
  const tickOne = () => t('tickOne', '至少勾选一项')
  /** Each tick is saved by a separate request, and none removes the last one. */
  const isEmptied = (item: ParamItem) =>
    item.payload.widget === 'comboCheckBox' && !chosen()[item.paraId].length && !!shown[item.paraId]?.length
  function validate() {
    state.param.forEach(setFormRules)
    state.faults = Object.fromEntries(
      state.param.map((item) => {
        const { widgetName } = item.payload
        const fault = isEmptied(item) ? tickOne() : faultOf(state.form[widgetName], state.rules[widgetName])
        return [widgetName, fault]
      }),
    )
    return Object.values(state.faults).every((fault) => !fault)
  }

  /** The changed values, in the format of the save. */
  const changesOf = (now: Chosen, before: Chosen) =>
    state.param
      .filter(({ paraId }) => !isSame(now[paraId], before[paraId]))
      .map((item) => ({ item, values: valuesFor(item, now[item.paraId]) }))
  const changed = () => changesOf(chosen(), shown)

  const typed = useTyped({
    about: 'address',
    held() {
      const { param, form, realForm } = state
      return isOpen.value && changed().length ? { whose: whose(), fields: { param, form, realForm }, shown } : undefined
    },
  })

  return {
    state,
    validate,
    nameOf,
    changed,
    mayClose: typed.mayReplace,
    /** After a reload, opens the last form again with the typed values. */
    async resume(reopen: (whose: W) => Promise<unknown>) {
      const left = await typed.resume()
      if (!left) return
      await reopen(left.whose)
      Object.assign(state, left.fields)
      // Missing if an older app has stored the form.
      shown = left.shown ?? shown
    },

    /**
     * The changes to send, compared with the values that are stored now. A colleague's ticks stay. If both users have changed
     * the same field, this user chooses. Returns nothing if the user goes back.
     */
    async over(stored: StoredValue[]) {
      const { param, form } = begun(state.param, stored)
      const now = chosenIn(param, form)
      let typed = chosen()
      if (tried) ({ shown, typed } = goOnFrom(shown, tried, typed, now))
      // Ticks can't conflict: each is stored separately.
      const factsOf = (all: Chosen) =>
        state.param.map((item) => ({
          key: String(item.paraId),
          label: nameOf(item),
          text: String(all[item.paraId]),
        }))
      const merged = await resolve({ shown, typed, now, together: [], factsOf, t })
      const changes = merged && changesOf(merged, now)
      if (changes?.some(({ item, values }) => item.payload.widget === 'comboCheckBox' && !values.length))
        return void toast(tickOne())
      if (merged) tried = typed
      return changes
    },

    /** Begins with the stored values, or empty; `modalItem` is the shop, if there is one. */
    async open(
      items: ParamItem[],
      stored: StoredValue[] | undefined,
      {
        names = [],
        modalItem = {},
        routeData = {},
      }: { names?: { paraId: number; paraName?: string }[]; modalItem?: object; routeData?: object } = {},
    ) {
      opening++
      Object.assign(state, {
        ...begun(DEEP_CLONE(items), stored),
        rules: {},
        faults: {},
        modalItem,
        routeData,
        names: Object.fromEntries(names.map(({ paraId, paraName }) => [paraId, paraName])),
      })
      shown = chosen()
      tried = undefined
      if (stored) await emit('afterinit', state.param, (ite) => ({ ite }))
    },

    choose(name: string, label: string) {
      const option = named(name)[0].payload.list.find((one) => one.label === label)
      state.form[name] = label
      state.realForm[name] = option?.value ?? ''
      state.faults[name] = undefined
      return evalChange(name, 'onChange')
    },
    tick(name: string, value: string | number, checked: boolean) {
      const { list } = named(name)[0].payload
      for (const option of list) if (option.value === value) option.checked = checked
      state.form[name] = list.filter((option) => option.checked).map(({ label }) => label)
      state.faults[name] = undefined
      return evalChange(name, 'onChange')
    },
    blurText(name: string) {
      validate()
      return evalChange(name, 'onBlur')
    },
    /** Scripts that the last tap has started must finish first. */
    settled: () => running,
  }
}

export type ParamForm = Omit<ReturnType<typeof useParamForm>, 'resume'>
