// The page on which the signed-in customer enters the password of the wallet's key.
import { HostPort } from '~/host/host_port';
import { CheckExpiresSessionService } from '~/morvel_core/check_expires_session';
import { NativeService } from '~/morvel_core/native_service';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import type { Route } from '~/toolkit/route';
import type { PasswordPage } from '~/wallet/core/platform/password_question';

const pageName = 'cbr_pm/internal_user/auth';
const hostPageName = 'cbr_pm/request_password';

const findRoute = () =>
  Injector.get(NavigatorKey).currentState.routes.findLast(
    ({ settings: { name } }) => name === pageName || name === hostPageName,
  );

export const passwordPage: PasswordPage = {
  get isInHost() {
    return Injector.find(NativeService) !== undefined && !Injector.get(CheckExpiresSessionService).active;
  },
  get isOpen() {
    return findRoute() !== undefined;
  },
  /** Opens the page. If it is already on top, a new one replaces it. */
  async open() {
    const isOther = (route: Route) => route.settings.name !== pageName;
    return (await Injector.get(NavigatorKey).rootState.pushNamedAndRemoveUntil(pageName, isOther)) === true;
  },
  openFromHost: () => Injector.get(HostPort).call('wallet_channel', 'needPassword'),
  closeCovered() {
    const route = findRoute();
    if (!route || route.isCurrent) return false;
    route.close();
    return true;
  },
};
