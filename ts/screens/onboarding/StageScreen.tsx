/** The screens of the onboarding, one for each stage, such as choosing a username or a password. */
import type { ComponentType } from 'react';
import { prettyZeltoline } from '../../network/lines/zeltoline';
import type { Flow, FlowState } from './flow';
import { changeUsername, continueUsername, createAccount, getStarted, spin } from './joining';
import { PlainBtn, PrimaryButton } from './kit/buttons';
import { Page } from './kit/frame';
import { askToQuit } from './leaving';
import { enterKey, forgetPassword, reset, signIn } from './returning';
import { JOIN, type Stage } from './stages';
import { DonePage } from './stages/DonePage';
import { ForgotStep } from './stages/ForgotStep';
import { KeyStep } from './stages/KeyStep';
import { NeedKeyStep } from './stages/NeedKeyStep';
import { PasswordStep } from './stages/PasswordStep';
import { QuizStep } from './stages/QuizStep';
import { SignInStep } from './stages/SignInStep';
import { SpinStep } from './stages/SpinStep';
import { UsernameStep } from './stages/UsernameStep';
import { WelcomePage } from './stages/WelcomePage';

/**
 * The state is the snapshot for this render, while the flow is the object that handlers call to
 * change it.
 */
interface StageProps {
  flow: Flow;
  state: FlowState;
}

/**
 * Takes the state as a prop instead of reading it from the flow. During a change of stage, the old
 * layer stays mounted while it slides out and keeps its last props, so it goes on drawing its own
 * stage. With the flow's current state, both layers would draw the new one.
 */
export function StageScreen(props: StageProps) {
  const Screen = SCREENS[props.state.stage];
  return <Screen {...props} />;
}

/**
 * The Record type makes the compiler demand a screen for each stage. The components are created
 * once, at module level, so typing doesn't remount a screen and its fields keep the focus. Changes
 * made with flow.type clear the error, those made with flow.set leave it. Only the stages of the
 * sign-up pass a step, which is their index in JOIN.
 */
const SCREENS: Record<Stage, ComponentType<StageProps>> = {
  Welcome: ({ flow }) => (
    <WelcomePage onCreate={() => flow.go('Username')} onLogIn={() => flow.go('SignIn')} />
  ),

  // The button waits until the name is known to be available, but Enter calls continueUsername at
  // any time. The result of the availability check is stored with flow.set, so its arrival doesn't
  // remove an error that is being shown.
  Username: ({ flow, state: { username, line, isAvailable, error } }) => (
    <Page
      step={JOIN.indexOf('Username')}
      onBack={() => flow.back()}
      controls={
        <PrimaryButton
          label="Continue"
          isDisabled={!isAvailable}
          onClick={() => continueUsername(flow)}
        />
      }
    >
      <UsernameStep
        username={username}
        line={line}
        error={error}
        onChange={name => changeUsername(flow, name)}
        onAvailable={isFree => flow.set({ isAvailable: isFree })}
        onEnter={() => continueUsername(flow)}
      />
    </Page>
  ),

  // The main button has two roles: without a line it draws a number, with one it accepts that
  // number. While another number is being drawn, the current one stays in the state. The button is
  // then disabled but not marked as busy, which happens only during the first draw.
  Spin: ({ flow, state: { line, isBusy, error } }) => {
    // Changes the stage only when the success message has finished: flow.succeed stores the
    // callback and flow.finishWin runs it.
    const take = () => {
      const win = { title: "It's yours", subtitle: line && prettyZeltoline(line.number) };
      flow.succeed(win, () => flow.go('Key'));
    };
    return (
      <Page
        step={JOIN.indexOf('Spin')}
        onBack={() => flow.back()}
        controls={
          <>
            <PrimaryButton
              label={line ? 'Use This Number' : 'Get My Zeltoline'}
              isDisabled={isBusy}
              isBusy={isBusy && !line}
              onClick={line ? take : () => spin(flow)}
            />
            {line && (
              <PlainBtn label="Try Another Number" isDisabled={isBusy} onClick={() => spin(flow)} />
            )}
          </>
        }
      >
        <SpinStep number={line?.number} isSpinning={isBusy} error={error} />
      </Page>
    );
  },

  // KeyStep decides when the user may continue and reports it through onReady. Without a line it
  // gets an empty key.
  Key: ({ flow, state: { line, isKeyReady } }) => {
    const proceed = () => {
      const win = { title: 'Private key saved', subtitle: 'Next, a quick check.' };
      flow.succeed(win, () => flow.go('Quiz'));
    };
    return (
      <Page
        step={JOIN.indexOf('Key')}
        onBack={() => flow.back()}
        controls={<PrimaryButton label="Continue" isDisabled={!isKeyReady} onClick={proceed} />}
      >
        <KeyStep
          privateKey={line?.privateKey ?? ''}
          onReady={isReady => flow.set({ isKeyReady: isReady })}
        />
      </Page>
    );
  },

  // There is no button to continue, because QuizStep itself reports success. The key is split at
  // any run of whitespace, so "one two  three" gives three words. Without a line the list is
  // empty.
  Quiz: ({ flow, state: { line } }) => {
    const proceed = () => {
      const win = { title: 'Private key verified', subtitle: 'Only you hold it.' };
      flow.succeed(win, () => flow.go('Password'));
    };
    return (
      <Page
        step={JOIN.indexOf('Quiz')}
        onBack={() => flow.back()}
        controls={<PlainBtn label="View Private Key Again" onClick={() => flow.go('Key')} />}
      >
        <QuizStep words={line?.privateKey.split(/\s+/) ?? []} onPassed={proceed} />
      </Page>
    );
  },

  // The button needs text in both fields, but two different passwords don't disable it, since no
  // comparison is made here. The fields are read-only during the request, so they keep showing the
  // passwords it was started with.
  Password: ({ flow, state: { password, confirm, isBusy, error } }) => (
    <Page
      step={JOIN.indexOf('Password')}
      // Once the account is being created, the user can't go back, only quit.
      onBack={() => (isBusy ? askToQuit('onboardingBackAccountCreation') : flow.back())}
      controls={
        <PrimaryButton
          label="Create Account"
          isDisabled={!password || !confirm}
          isBusy={isBusy}
          onClick={() => createAccount(flow)}
        />
      }
    >
      <PasswordStep
        password={password}
        confirm={confirm}
        error={error}
        isReadOnly={isBusy}
        onChangePassword={typed => flow.type({ password: typed })}
        onChangeConfirm={typed => flow.type({ confirm: typed })}
        onEnter={() => createAccount(flow)}
      />
    </Page>
  ),

  // Prefers the username stored with the reserved number to the typed one. The button stays busy
  // once isDone is set, because the action has ended by then but the inbox still has to replace
  // this screen.
  Done: ({ flow, state: { line, username, isBusy, isDone, error } }) => (
    <DonePage
      number={line?.number ?? ''}
      username={line?.username ?? username}
      isBusy={isBusy || isDone}
      error={error}
      onDone={() => getStarted(flow)}
    />
  ),

  // A number made only of spaces counts as empty, but the password isn't trimmed, because spaces
  // can be part of it. Both values live in the flow and stay there when the stage changes. "Back"
  // needs no confirmation during the request: leaving the stage ends the busy state, and the late
  // answer is ignored.
  SignIn: ({ flow, state: { typedLine, password, isBusy, error } }) => (
    <Page
      onBack={() => flow.back()}
      controls={
        <>
          <PrimaryButton
            label="Log In"
            isDisabled={!typedLine.trim() || !password}
            isBusy={isBusy}
            onClick={() => signIn(flow)}
          />
          <PlainBtn label="Create an Account" onClick={() => flow.go('Username')} />
        </>
      }
    >
      <SignInStep
        zeltoline={typedLine}
        password={password}
        error={error}
        onChangeZeltoline={typed => flow.type({ typedLine: typed })}
        onChangePassword={typed => flow.type({ password: typed })}
        onForgot={() => forgetPassword(flow)}
        onEnter={() => signIn(flow)}
      />
    </Page>
  ),

  // The stage after a login on a computer that lacks the private key. It shows only the key, while
  // the number and the password entered earlier remain in the flow for enterKey.
  NeedKey: ({ flow, state: { typedKey, isBusy, error } }) => (
    <Page
      onBack={() => flow.back()}
      controls={
        <PrimaryButton
          label="Continue"
          isDisabled={!typedKey.trim()}
          isBusy={isBusy}
          onClick={() => enterKey(flow)}
        />
      }
    >
      <NeedKeyStep
        privateKey={typedKey}
        error={error}
        onChange={typed => flow.type({ typedKey: typed })}
        onEnter={() => enterKey(flow)}
      />
    </Page>
  ),

  // Uses the same number, key and password fields of the state as the login stages, so values
  // already typed there can appear here. No Enter handler is passed, so the reset starts only from
  // the button.
  Forgot: ({ flow, state }) => {
    const { typedLine, typedKey, password, confirm, isBusy, error } = state;
    return (
      <Page
        // During the request, "Back" asks for confirmation: the account service may have changed the password
        // already.
        onBack={() => (isBusy ? askToQuit('onboardingBackLoadAccount') : flow.back())}
        controls={
          <PrimaryButton
            label="Reset Password"
            isDisabled={!typedLine.trim() || !typedKey.trim() || !password}
            isBusy={isBusy}
            onClick={() => reset(flow)}
          />
        }
      >
        <ForgotStep
          zeltoline={typedLine}
          privateKey={typedKey}
          password={password}
          confirm={confirm}
          error={error}
          isReadOnly={isBusy}
          onChangeZeltoline={typed => flow.type({ typedLine: typed })}
          onChangePrivateKey={typed => flow.type({ typedKey: typed })}
          onChangePassword={typed => flow.type({ password: typed })}
          onChangeConfirm={typed => flow.type({ confirm: typed })}
        />
      </Page>
    );
  },
};
