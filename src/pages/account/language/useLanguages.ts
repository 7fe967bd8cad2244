import { computed, ref, shallowRef } from 'vue'
import { call, defaultLanguageName, followSystem, getSystemLanguages, setAppLanguage, showError, useTexts } from '@/api'
import { mayBeDone } from '@/changes'
import { tellFailure } from '@/components'
import { device } from '@/platform'
import { kept, setData, state } from '@/store'

const localeOf = (languageSelectKey: string) =>
  languageSelectKey === followSystem ? device.language : languageSelectKey

/** The choice counts even when the answer got lost: the back end has stored it. */
function takeUp(current: string) {
  const locale = localeOf(state.languageSelectKey)
  if (locale && defaultLanguageName(locale) === current && defaultLanguageName(state.appLanguage) !== current)
    setAppLanguage(locale)
}

/** The languages that the back end offers, and the choice among them. */
export function useLanguages() {
  const t = useTexts('HomePageAPP')
  const languages = shallowRef<{ name: string; displayName: string }[]>()
  const chosenLanguage = ref('')
  const failure = shallowRef<unknown>()

  const languageItem = computed(
    () =>
      languages.value && [
        { languageKey: followSystem, languageName: t('defaultSystem', '跟随系统') },
        ...languages.value.map(({ name, displayName }) => ({ languageKey: name, languageName: t(name, displayName) })),
      ],
  )

  async function load() {
    failure.value = undefined
    try {
      const { items, defaultLanguageName: current } = await getSystemLanguages()
      languages.value = items
      chosenLanguage.value = items.some(({ name }) => name === current) ? current : ''
      takeUp(current)
    } catch (error) {
      failure.value = error
      tellFailure(error)
    }
  }

  /** The choice is shown at once; the app's texts change when the back end has stored it as the user's default. */
  async function save() {
    const languageSelectKey = chosenLanguage.value
    kept.languageSelectKey.set(languageSelectKey)
    setData({ key: 'languageSelectKey', value: languageSelectKey })
    const locale = localeOf(languageSelectKey)
    try {
      await call.post('basicPort', 'Language/SetDefaultLanguage', { name: defaultLanguageName(locale) })
      // The user may have chosen another language in the meantime.
      if (state.languageSelectKey === languageSelectKey) setAppLanguage(locale)
    } catch (error) {
      showError(error)
      if (mayBeDone(error))
        getSystemLanguages({ quiet: true }).then(
          (now) => takeUp(now.defaultLanguageName),
          () => {},
        )
    }
  }

  return { t, languageItem, chosenLanguage, failure, load, save }
}
