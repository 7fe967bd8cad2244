import { watchEffect } from 'vue'
import { Locale } from 'vant/es/locale'
import chinese from 'vant/es/locale/lang/zh-CN'
import english from 'vant/es/locale/lang/en-US'
import 'vant/es/style/css-variables.css'
import { state } from '@/store'
import './theme.css'

// What every control of the kit needs: each file here imports this, then the styles of its own control. The kit's
// ready-made style lists are not used: they reset the whole page, and bring icons as a font from a foreign host.

watchEffect(() => {
  if (state.appLanguage.startsWith('en')) Locale.use('en-US', english)
  else Locale.use('zh-CN', chinese)
})
