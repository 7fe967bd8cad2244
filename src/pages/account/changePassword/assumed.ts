import { aesEncrypt, call } from '@/api'

/** How a password is changed has to be agreed on with the user service: only the sandbox has answered so far. Both are sealed as at sign-in. */
export const changePassword = async (oldPassword: string, newPassword: string) =>
  call.put('basicPort', 'User/ChangePassword', {
    currentPassword: await aesEncrypt(oldPassword),
    newPassword: await aesEncrypt(newPassword),
  })
