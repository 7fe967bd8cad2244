import { storage } from '@/platform'

storage.place('session', 'setMainDataStorage', 'setMainDataBack')
