import { computed, onMounted, onScopeDispose, ref, watch, type Ref } from 'vue'
import { useTexts, type Text, type Translate } from '@/api'
import { usePage } from '@/platform'

const problems: Record<string, Text> = {
  NotAllowedError: ['mayNotUseCamera', '没有相机权限。请在系统或浏览器的设置中允许使用相机，然后重试。'],
  NotFoundError: ['noCamera', '这台设备没有可用的相机。'],
  NotReadableError: ['cameraInUse', '相机正被其他应用占用，请关闭该应用后重试。'],
}

function openStream(t: Translate) {
  // Browsers hide the camera from pages that were loaded over an unencrypted connection.
  if (!navigator.mediaDevices) throw new Error(t('cameraNeedsHttps', '相机只能在 https 地址下使用，请联系管理员。'))
  return navigator.mediaDevices.getUserMedia({
    audio: false,
    video: { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } },
  })
}

/** Reads codes with the camera while the page can be seen. After each code it rests until `reading` is set again. */
export function useCamera(video: Ref<HTMLVideoElement | undefined>, onCode: (code: string) => void) {
  const t = useTexts('ShopTools')
  const { isShown } = usePage()
  const onScreen = ref(document.visibilityState !== 'hidden')
  const isVisible = computed(() => isShown.value && onScreen.value)
  const reading = ref(true)
  const problem = ref('')
  /** Whether the light is on; nothing where the camera has none. */
  const torch = ref<boolean>()
  let stream: MediaStream | undefined

  async function openCamera() {
    closeCamera()
    problem.value = ''
    try {
      const newStream = await openStream(t)
      // The page may have been left while the user was asked for permission.
      if (!isVisible.value || stream) return newStream.getTracks().forEach((track) => track.stop())
      stream = newStream
      const [track] = newStream.getVideoTracks()
      track.addEventListener('ended', () => stream === newStream && fail({ name: 'NotReadableError' }))
      torch.value = (track.getCapabilities?.() as { torch?: boolean })?.torch ? false : undefined
      video.value!.srcObject = newStream
      await video.value!.play()
      await watchFor(newStream)
    } catch (error) {
      if (isVisible.value) fail(error as Error)
    }
  }

  async function watchFor(watchedStream: MediaStream) {
    const readCode = await import('./detector')
      .then(({ makeReader }) => makeReader())
      .catch(() => {
        throw new Error(t('readerMissing', '扫码组件加载失败，请检查网络后重试。'))
      })
    let previousCode: string | undefined
    async function look() {
      const code = reading.value ? await readCode(video.value!) : undefined
      if (stream !== watchedStream) return
      // Some kinds of code have no check digit, so a code must be read twice in a row.
      if (code && code === previousCode && reading.value) {
        reading.value = false
        onCode(code)
      }
      previousCode = code
      setTimeout(() => look().catch(fail), 60)
    }
    await look()
  }

  function closeCamera() {
    const oldStream = stream
    stream = undefined
    oldStream?.getTracks().forEach((track) => track.stop())
    torch.value = undefined
  }

  function fail(error: { name: string; message?: string }) {
    closeCamera()
    problem.value = problems[error.name]
      ? t(...problems[error.name])
      : (error.message ?? t('cameraFailed', '相机无法打开，请重试。'))
  }

  async function switchTorch() {
    const on = !torch.value
    await stream?.getVideoTracks()[0].applyConstraints({ advanced: [{ torch: on } as MediaTrackConstraintSet] })
    torch.value = on
  }

  const updateOnScreen = () => void (onScreen.value = document.visibilityState !== 'hidden')
  document.addEventListener('visibilitychange', updateOnScreen)
  onMounted(() => isVisible.value && openCamera())
  watch(isVisible, (now) => (now ? openCamera() : closeCamera()))
  onScopeDispose(() => {
    document.removeEventListener('visibilitychange', updateOnScreen)
    closeCamera()
  })
  return { reading, problem, torch, openCamera, switchTorch }
}
